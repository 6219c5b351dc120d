import { afterEach, expect, test, vi } from "vitest";
import { SHELL_CACHE_PREFIX } from "./cache-names";
import { Shell } from "./shell";

/** What the server has; null where the connection breaks. */
let server: Record<string, string | null> = {};
const script = "text/javascript";
const page = (name: string) => `<script type="module" src="/assets/${name}.js"></script>`;

const fetched = vi.fn(async (address: string) => {
  const { pathname } = new URL(address);
  const text = server[pathname];
  if (text === null) throw new TypeError("Failed to fetch");
  const type = text === undefined || pathname.endsWith(".html") ? "text/html" : script;
  return new Response(text ?? "a page that says all is well", { headers: { "Content-Type": type } });
});
vi.stubGlobal("fetch", fetched);

afterEach(async () => {
  for (const name of await caches.keys()) await caches.delete(name);
  fetched.mockClear();
});

const shellOf = (id: string, files: string[]) =>
  new Shell({ id, files: files.map((url) => ({ url, revision: "" })) });
const textOf = async (found?: Response) => found?.text();

test("a fill fetches each file once, also when it is asked for twice", async () => {
  server = { "/index.html": page("main-1"), "/assets/main-1.js": "1", "/manifest.json": "{}" };
  const shell = shellOf("1", Object.keys(server));
  await Promise.all([shell.fill(2), shell.fill(2)]);
  await shell.fill(2);
  expect(fetched).toHaveBeenCalledTimes(3);
  expect(await shell.isWhole()).toBe(true);
});

test.each([
  ["is not there", { "/assets/main-1.js": undefined }],
  ["breaks off", { "/assets/main-1.js": null }],
  ["is already of the next build", { "/index.html": page("main-2") }],
])("a shell is whole only after a later fill when a file %s", async (_, fault) => {
  const good = { "/index.html": page("main-1"), "/assets/main-1.js": "1" };
  const shell = shellOf("1", Object.keys(good));
  server = { ...good, ...fault } as typeof server;
  await shell.fill(2);
  expect(await shell.isWhole()).toBe(false);
  expect(await shell.find(Object.keys(fault)[0] ?? "")).toBeUndefined();

  server = good;
  await shell.fill(2);
  expect(await shell.isWhole()).toBe(true);
  expect(fetched).toHaveBeenCalledTimes(3);
});

test("until the next build is whole, documents are the old ones, scripts come from both, and none is fetched twice", async () => {
  server = { "/index.html": page("main-1"), "/assets/main-1.js": "1", "/assets/font.js": "same" };
  const old = shellOf("1", Object.keys(server));
  await old.fill(2);

  server = { "/index.html": page("main-2"), "/assets/main-2.js": null, "/assets/font.js": "same" };
  const next = shellOf("2", Object.keys(server));
  fetched.mockClear();
  await next.fill(4);
  expect(fetched).not.toHaveBeenCalledWith(expect.stringContaining("font"), expect.anything());
  const documents = await next.documents();
  expect(documents?.isOlder).toBe(true);
  expect(await textOf(await documents?.find("/index.html"))).toBe(page("main-1"));
  expect(await textOf(await next.find("/assets/main-1.js"))).toBe("1");

  server["/assets/main-2.js"] = "2";
  await next.fill(4);
  expect((await next.documents())?.isOlder).toBe(false);
  expect(await next.others()).toEqual([`${SHELL_CACHE_PREFIX}1`]);
});
