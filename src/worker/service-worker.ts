import { CDN_HOSTNAME, mediaCacheKeys, webMediaKey } from "./cache-names";
import { documentPathOf, type Route, routeOf } from "./rules";
import { Shell, type ShellBuild } from "./shell";

declare const self: ServiceWorkerGlobalScope;
/** Written here by the build. */
declare const SHELL_BUILD: ShellBuild;

const { clients, registration } = self;
const shell = new Shell(SHELL_BUILD);

self.addEventListener("install", (event) => {
  // The first worker leaves the network to the page that is just being loaded.
  if (registration.active) event.waitUntil(shell.fill(4).catch(() => {}));
});

self.addEventListener("activate", (event) => {
  const tidyUp = async () => {
    await removeOutdatedMedia();
    await rememberOlderPages((await openPages()).map(({ id }) => id));
    await removeOlderShells();
  };
  event.waitUntil(
    tidyUp()
      .catch(() => {})
      .then(() => clients.claim()),
  );
});

self.addEventListener("message", (event) => {
  if (event.data?.type === "SKIP_WAITING") event.waitUntil(self.skipWaiting());
  if (event.data?.type === "PRECACHE") event.waitUntil(shell.fill(2, quiet).then(removeOlderShells));
});

self.addEventListener("fetch", (event) => {
  const route = routeOf(event.request, self.location.origin, CDN_HOSTNAME);
  if (route === "media") event.respondWith(answerMedia(event));
  else if (route) event.respondWith(counted(ANSWERS[route](event)));
});

const ANSWERS: Record<Exclude<Route, "media">, (event: FetchEvent) => Promise<Response>> = {
  document: answerDocument,
  api: ({ request }) => fetch(request).catch(() => fail("آفلاین — پاسخ API کش نمی‌شود")),
  static: answerStaticFile,
  image: answerImage,
  furniture: ({ request }) => answerFromNetwork(request, "آفلاین و فونت/آیکن در precache نیست"),
  other: ({ request }) => answerFromNetwork(request, "آفلاین و خارج از precache"),
};

async function answerMedia({ request }: FetchEvent): Promise<Response> {
  const key = webMediaKey(request.url);
  const [cacheName] = mediaCacheKeys();
  const kept = key && (await caches.match(key, { cacheName, ignoreVary: true }));
  return kept || fetch(request);
}

async function answerDocument(event: FetchEvent): Promise<Response> {
  const path = documentPathOf(new URL(event.request.url).pathname);
  const documents = await shell.documents();
  const document = await documents?.find(path);
  if (documents?.isOlder) event.waitUntil(rememberOlderPages([event.resultingClientId]));
  if (document) return document;

  const kept = documents ?? shell;
  return fetch(event.request).catch(
    async () =>
      (await kept.find(path)) ??
      (await kept.find("/index.html")) ??
      fail("آفلاین و پوسته‌ی این مسیر precache نشده"),
  );
}

async function answerStaticFile(event: FetchEvent): Promise<Response> {
  return (await shell.find(event.request.url)) ?? fetchAndKeep(event);
}

async function answerImage(event: FetchEvent): Promise<Response> {
  const kept = await shell.find(event.request.url);
  if (!kept) return fetch(event.request);
  event.waitUntil(fetchAndKeep(event).catch(() => {}));
  return kept;
}

async function answerFromNetwork(request: Request, reason: string): Promise<Response> {
  return fetch(request).catch(async () => (await shell.find(request.url)) ?? fail(reason));
}

async function fetchAndKeep(event: FetchEvent): Promise<Response> {
  const response = await fetch(event.request);
  event.waitUntil(shell.keep(event.request.url, response.clone()).catch(() => {}));
  return response;
}

/** For the log: the page only learns that its request failed. */
function fail(reason: string): never {
  throw new Error(reason);
}

// What the worker does in the background waits until the page has all it asked for.

let running = 0;
let lastMove = Number.NEGATIVE_INFINITY;

async function counted(answer: Promise<Response>): Promise<Response> {
  const move = (step: number) => {
    running += step;
    lastMove = performance.now();
  };
  move(1);
  return answer.finally(() => move(-1));
}

async function quiet(): Promise<void> {
  while (running > 0 || performance.now() - lastMove < 1500)
    await new Promise((resolve) => setTimeout(resolve, 100));
}

// Older shells stay while this build's own isn't whole, and for the open pages that still run an older build: what
// such a page loads on first use, the server may no longer have.

const markOf = (pageId: string) => `/.older-page/${pageId}`;

function openPages() {
  return clients.matchAll({ type: "window", includeUncontrolled: true });
}

/** A mark for each page: tabs that open together must not overwrite each other's. */
async function rememberOlderPages(ids: readonly string[]): Promise<void> {
  await Promise.all(ids.map((id) => shell.keep(markOf(id), new Response())));
}

async function removeOlderShells(): Promise<void> {
  const others = await shell.others();
  const [open, isWhole] = await Promise.all([openPages(), shell.isWhole()]);
  const marks = await Promise.all(open.map(({ id }) => shell.find(markOf(id))));
  if (!isWhole || marks.some(Boolean)) return;
  // A newer worker's shell isn't an older one.
  if (registration.installing || registration.waiting) return;
  await Promise.all(others.map((name) => caches.delete(name)));
}

async function removeOutdatedMedia(): Promise<void> {
  const names = await caches.keys();
  const current: readonly string[] = mediaCacheKeys();
  const outdated = names.filter((name) => name.startsWith("dv-media") && !current.includes(name));
  await Promise.all(outdated.map((name) => caches.delete(name)));
}
