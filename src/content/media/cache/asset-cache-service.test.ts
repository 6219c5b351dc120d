import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { phoneFiles } from "@/platform/files";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installMediaHost } from "@/testing/fake-media-host";
import { installPhone } from "@/testing/fake-phone";
import { until } from "@/testing/until";
import { mediaCacheKeys } from "@/worker/cache-names";
import { assetCacheService } from "./asset-cache-service";
import { getOrCreateEntry, recordCopy, recordFailure } from "./copy-rows";
import { formatBytesFa } from "./format-bytes-fa";

freshDatabase();
beforeEach(async () => {
  for (const name of mediaCacheKeys()) await caches.delete(name);
});

const { ensureCached } = assetCacheService;
const rowOf = async (id: string) =>
  (await repositories.assetCacheEntry.getAll()).find(({ assetId }) => assetId === id);
const textAt = async (uri = "") => (await fetch(uri)).text();

function goOffline() {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  onTestFinished(() => {
    vi.restoreAllMocks();
  });
}

test("a browser keeps a picture for the day without a network, and two that ask at once load it once", async () => {
  const host = installMediaHost();
  host.publish("sheep.webp");
  host.publish("film.mp4", { type: "video" });
  const both = await Promise.all([ensureCached("sheep.webp", "lazy"), ensureCached("sheep.webp", "lazy")]);
  for (const source of both) expect(await textAt(source?.uri)).toBe("sheep.webp");
  expect(await ensureCached("film.mp4", "lazy")).toMatchObject({
    uri: expect.stringMatching(/\/assets\/film\.mp4$/),
    isLocal: false,
  });

  goOffline();
  expect(await ensureCached("sheep.webp", "lazy")).toMatchObject({ isLocal: true });
  expect(await ensureCached("film.mp4", "lazy")).toBeNull();
  expect(await rowOf("film.mp4")).toBeUndefined();
  expect(host.calls).toEqual(["/assets/sheep.webp"]);
});

test("a copy that the browser has dropped, or that can't be shown, is fetched again", async () => {
  const host = installMediaHost();
  host.publish("sheep.webp");
  await ensureCached("sheep.webp", "lazy");
  await caches.delete(mediaCacheKeys()[0]);
  expect(await ensureCached("sheep.webp", "lazy")).toMatchObject({ isLocal: true });
  await assetCacheService.markBroken("sheep.webp");
  expect(await rowOf("sheep.webp")).toMatchObject({ status: "error" });
  expect(await (await caches.open(mediaCacheKeys()[0])).keys()).toEqual([]);
  expect(await ensureCached("sheep.webp", "lazy")).toMatchObject({ isLocal: true });
  expect(host.calls).toHaveLength(3);
});

test.each([
  ["a refusal", () => new Response("no", { status: 404 }), "دانلود ناموفق (status 404)"],
  ["an empty answer", () => new Response(""), "empty answer"],
])("%s is no copy: the screen gets the network's address", async (_, answer, message) => {
  const host = installMediaHost();
  host.publish("sheep.webp");
  host.answer("/assets/sheep.webp", answer);
  expect(await ensureCached("sheep.webp", "lazy")).toMatchObject({ isLocal: false });
  expect(await rowOf("sheep.webp")).toMatchObject({ status: "error", lastError: message });
});

test("a screen waits eight seconds at most, and the late file is there for the next one", async () => {
  const host = installMediaHost();
  host.publish("sheep.webp");
  let arrive = (_: Response) => {};
  host.answer("/assets/sheep.webp", () => new Promise((resolve) => (arrive = resolve)));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => {
    vi.useRealTimers();
  });
  const asked = ensureCached("sheep.webp", "lazy");
  await expect.poll(() => host.calls).toHaveLength(1);
  vi.advanceTimersByTime(8_000);
  expect(await asked).toBeNull();
  arrive(new Response("sheep"));
  await expect.poll(() => rowOf("sheep.webp")).toMatchObject({ status: "complete" });
  expect(await textAt((await ensureCached("sheep.webp", "lazy"))?.uri)).toBe("sheep");
});

test("a download that fails late leaves the copy that another one has stored meanwhile", async () => {
  const asset = installMediaHost().publish("sheep.webp");
  const begun = await getOrCreateEntry(asset, "lazy");
  const stored = await recordCopy(begun, asset.storageKey, 9);
  expect(await recordFailure(begun, new Error("timeout"))).toEqual(stored);
  expect(await recordFailure(stored, new Error("gone"))).toMatchObject({ status: "error" });
});

test("a page without encryption shows files, but keeps none", async () => {
  vi.spyOn(window, "isSecureContext", "get").mockReturnValue(false);
  const host = installMediaHost();
  onTestFinished(() => {
    vi.restoreAllMocks();
  });
  host.publish("sheep.webp");
  for (const _ of [1, 2]) {
    expect(await textAt((await ensureCached("sheep.webp", "lazy"))?.uri)).toBe("sheep.webp");
  }
  expect(host.calls).toHaveLength(2);
  await expect(assetCacheService.downloadGrade(3)).rejects.toThrow("پشتیبانی نمی‌شود");
});

test("a phone streams a film while it stores it in ranges, and plays the copy from then on", async () => {
  const phone = installPhone();
  const host = installMediaHost();
  const film = new Uint8Array(5_000_000).fill(7);
  film[4_999_999] = 9;
  host.publish("film", { type: "video", hash: "../../film", storageKey: "assets/film.m/p4", content: film });
  expect(await ensureCached("film", "lazy")).toMatchObject({ isLocal: false });
  await until(async () => expect(await rowOf("film")).toMatchObject({ status: "complete" }));
  expect(host.calls).toEqual([
    "/assets/film.m/p4 bytes=0-2097151",
    "/assets/film.m/p4 bytes=2097152-4194303",
    "/assets/film.m/p4 bytes=4194304-4999999",
  ]);
  const [[name, stored] = []] = phone.files;
  expect(name).toMatch(/^data\/asset-cache\/video\/[0-9a-f]{64}\.bin$/);
  expect(stored?.length).toBe(5_000_000);
  expect(stored?.at(-1)).toBe(9);
  goOffline();
  expect(await ensureCached("film", "lazy")).toMatchObject({
    uri: expect.stringContaining("/asset-cache/video/"),
    isLocal: true,
  });
});

test.each([
  ["of unknown size", "complete", 0, undefined],
  ["whose later ranges bring the whole file", "error", 3_000_000, (): Response => new Response("whole")],
  [
    "whose answers are empty",
    "error",
    3_000_000,
    (): Response => new Response(null, { status: 206, headers: { "Content-Range": "bytes 0-0/0" } }),
  ],
])("a film %s ends as %s", async (_, status, sizeBytes, laterAnswer) => {
  const phone = installPhone();
  const host = installMediaHost();
  const content = new Uint8Array(3_000_000);
  const { storageKey } = host.publish("film.mp4", { type: "video", sizeBytes, content });
  if (laterAnswer) {
    const first = new Response(content.slice(0, 2_097_152), { status: 206 });
    host.answer(`/${storageKey}`, ({ headers }) =>
      headers.get("Range")?.startsWith("bytes=0-") ? first : laterAnswer(),
    );
  }
  await assetCacheService.ensureLocalFileForAction("film.mp4").catch(() => undefined);
  expect(await rowOf("film.mp4")).toMatchObject({ status });
  if (status === "complete") expect(phone.files.get("data/asset-cache/video/film-mp4.mp4")?.length).toBe(3e6);
});

test("a film that doesn't fit on the phone takes no room there, nor does another host's", async () => {
  const phone = installPhone();
  const host = installMediaHost();
  const content = new Uint8Array(3_000_000);
  host.publish("film.mp4", { type: "video", content });
  host.publish("f", { type: "external_video", externalUrl: "https://films.example/f.mp4", content });
  phone.plugins.Filesystem.appendFile.mockRejectedValue(new Error("no space"));
  await expect(assetCacheService.ensureLocalFileForAction("film.mp4")).rejects.toThrow("no space");
  expect(await assetCacheService.cacheExternalAsset("f")).toEqual({ ok: false, error: "دانلود ناموفق بود" });
  expect([...phone.files.keys()]).toEqual([]);
});

test("of two files with the same caption each is shared as itself, under a name that phones take", async () => {
  const phone = installPhone();
  const host = installMediaHost();
  host.publish("a.pdf", { type: "pdf" });
  host.publish("b.pdf", { type: "pdf" });
  const caption = ` کاربرگ: جمع/تفریق ${"ا".repeat(100)}`;
  const name = `data/share-temp/${`کاربرگ جمع تفریق ${"ا".repeat(100)}`.slice(0, 80)}.pdf`;
  for (const id of ["a.pdf", "b.pdf"]) {
    expect(await assetCacheService.prepareNamedFileForAction(id, caption)).toBe(`file:///phone/${name}`);
    expect(phone.readText(name)).toBe(id);
  }
  phone.plugins.Filesystem.copy.mockRejectedValueOnce(new Error("no space"));
  expect(await assetCacheService.prepareNamedFileForAction("a.pdf", caption)).toBeNull();
});

test("a paused download of another host's film goes on where it was", async () => {
  const phone = installPhone();
  const host = installMediaHost();
  const externalUrl = "https://films.example/f.webm?x=1.2";
  host.publish("f", { type: "external_video", externalUrl, sizeBytes: 0, content: "0123456789" });
  const whole = new Blob(["0123456789"]);
  host.answer("/f.webm", ({ signal, headers }) => {
    if (headers.has("Range")) return new Response(whole.slice(4), { status: 206 });
    const body = new ReadableStream({
      start(controller) {
        controller.enqueue(new TextEncoder().encode("0123"));
        signal.addEventListener("abort", () => controller.error(signal.reason));
      },
    });
    return new Response(body);
  });

  const heard: unknown[] = [];
  const first = assetCacheService.cacheExternalAsset("f", (...progress) => {
    heard.push(progress);
    void assetCacheService.pauseExternalDownload("f");
  });
  expect(await first).toEqual({ ok: false, paused: true });
  expect(heard).toEqual([[4, undefined]]);
  expect(await assetCacheService.getExternalDownloadState("f")).toMatchObject({
    status: "paused",
    bytesDownloaded: 4,
  });
  expect(await assetCacheService.cacheExternalAsset("f")).toEqual({ ok: true });
  expect(host.calls).toEqual(["/f.webm", "/f.webm bytes=4-"]);
  expect(phone.readText("data/asset-cache/external_video/f.webm")).toBe("0123456789");
});

test.each([
  ["brings nothing", "", {}],
  ["breaks off", "45", { "Content-Range": "bytes 4-5/10" }],
])("a resumed download that %s isn't kept as the whole film", async (_, rest, headers) => {
  const phone = installPhone();
  const host = installMediaHost();
  host.publish("f", { type: "external_video", externalUrl: "https://films.example/f.mp4", sizeBytes: 0 });
  const { id } = await repositories.assetCacheEntry.create({
    ...{ assetId: "f", hash: "f", type: "external_video", totalBytes: 0, scheduling: "lazy" },
  });
  await repositories.assetCacheEntry.update({ id, status: "paused", bytesDownloaded: 4 });
  await phoneFiles.write(
    { folder: "data", path: "asset-cache/external_video/f.mp4" },
    { base64: btoa("0123") },
  );
  host.answer("/f.mp4", (request) =>
    request.headers.has("Range") ? new Response(rest, { status: 206, headers }) : new Response("0123456789"),
  );
  const download = () => assetCacheService.cacheExternalAsset("f");
  expect(await download()).toEqual({ ok: false, error: "دانلود ناموفق بود" });
  expect(await repositories.assetCacheEntry.getById(id)).toMatchObject({ status: "error" });
  expect(await download()).toEqual({ ok: true });
  expect(phone.readText("data/asset-cache/external_video/f.mp4")).toBe("0123456789");
});

test.each([
  ["embed", "این محتوا (embed code) از نظر فنی قابل دانلود نیست"],
  ["sheep.webp", "این نوع فایل قابل دانلود نیست"],
  ["lost", "دانلود ناموفق بود"],
  ["refused", "دانلود ناموفق (status 404)"],
])("the download of %s on a phone says why it isn't to be had", async (id, error) => {
  installPhone();
  const host = installMediaHost();
  host.publish("sheep.webp");
  host.publish("embed", { type: "external_video", externalUrl: " <iframe>" });
  host.publish("lost", { type: "external_audio", externalUrl: "https://films.example/lost" });
  host.publish("refused", { type: "external_audio", externalUrl: "https://films.example/refused" });
  host.answer("/lost", () => Promise.reject(new TypeError("Failed to fetch")));
  host.answer("/refused", () => new Response("", { status: 404 }));
  expect(await assetCacheService.cacheExternalAsset(id)).toEqual({ ok: false, error });
  expect(await assetCacheService.ensureLocalFileForAction("embed")).toBeNull();
});

test.each([
  [0, "۰ مگابایت"],
  [1, "۱ مگابایت"],
  [2.6 * 1024 ** 2, "۳ مگابایت"],
  [1.5 * 1024 ** 3, "۱٫۵ گیگابایت"],
])("%d bytes are %s", (bytes, text) => {
  expect(formatBytesFa(bytes)).toBe(text);
});
