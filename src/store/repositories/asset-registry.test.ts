import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fixClock } from "@/testing/clock";
import { until } from "@/testing/until";
import { AssetRegistry, parseAssetRegistry } from "./asset-registry";

const STORAGE_KEY = "dorvik:asset-registry-cache";
const image = {
  id: "a1",
  hash: "h1",
  type: "image",
  storageKey: "assets/a1.webp",
  mimeType: "image/webp",
  sizeBytes: 0,
  tags: ["کسر"],
  grades: [5],
  subjects: ["math"],
};
const document = (...assets: object[]) => ({ formatVersion: 1, assets });

const request = vi.fn<typeof fetch>();
const answer = (body: unknown, status = 200) =>
  request.mockResolvedValueOnce(new Response(JSON.stringify(body), { status }));
beforeEach(() => {
  localStorage.removeItem(STORAGE_KEY);
  request.mockReset().mockRejectedValue(new TypeError("offline"));
  vi.stubGlobal("fetch", request);
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const open = () => new AssetRegistry("https://media.example/registry.json");

test.each<[string, object, object | null]>([
  ["a page", { ...image, type: "html" }, { ...image, type: "interactive" }],
  [
    "a video of another host",
    { ...image, type: "external_video", storageKey: "", externalUrl: "<iframe>" },
    {},
  ],
  ["an external video without an address", { ...image, type: "external_video" }, null],
  ["an image without a file", { ...image, storageKey: "" }, null],
  ["a size given as text", { ...image, sizeBytes: "100" }, null],
  ["an unknown type", { ...image, type: "font" }, null],
  ["no hash", { ...image, hash: undefined }, null],
])("the catalogue reads %s", (_, row, expected) => {
  const file = parseAssetRegistry(document(row));
  if (expected) expect(file?.assets).toEqual([{ ...row, ...expected }]);
  else expect(file).toBeNull();
});

test("bad rows are dropped with one warning; an empty catalogue is a valid one", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  expect(parseAssetRegistry(document())).toEqual(document());
  expect(warn).not.toHaveBeenCalled();
  expect(parseAssetRegistry(document({}, image, 7 as never))?.assets).toEqual([image]);
  expect(warn.mock.calls).toEqual([["[AssetRegistry] 2 رکورد نامعتبر در registry.json نادیده گرفته شد"]]);
  warn.mockRestore();
});

test("look-ups share one request and find by what is asked", async () => {
  answer(document(image, { ...image, id: "a2", hash: "h2", grades: ["5"] }));
  const registry = open();
  const [found, unknown, byHash] = await Promise.all([
    registry.getById("a1"),
    registry.getById("x"),
    registry.getByHash("h2"),
  ]);
  expect([found?.id, unknown, byHash?.id]).toEqual(["a1", null, "a2"]);
  expect(await registry.query({ grade: 5, subjectId: "math", tag: "کسر" })).toEqual([image]);
  expect(await registry.query({})).toHaveLength(2);
  expect(request).toHaveBeenCalledOnce();
  expect(request.mock.calls[0]?.[1]).toMatchObject({ cache: "no-store" });
});

test("without a network the stored catalogue serves, and a refresh is tried once a minute", async () => {
  answer(document(image));
  await open().load();
  request.mockClear();

  fixClock("2026-11-09T08:00:00+03:30");
  const registry = open();
  expect(registry.hasLoadedOnce).toBe(false);
  expect(await registry.load()).toEqual([image]);
  expect(registry.hasLoadedOnce).toBe(true);
  await new Promise((resolve) => setTimeout(resolve));
  await registry.load();
  expect(request).toHaveBeenCalledTimes(1);

  fixClock("2026-11-09T08:01:00+03:30");
  answer(document());
  await registry.load();
  await until(async () => expect(await registry.load()).toEqual([]));
  expect(request).toHaveBeenCalledTimes(2);
});

test.each<[string, () => unknown, string]>([
  ["a refusal", () => answer({}, 503), "دریافت Asset Registry ناموفق بود (status 503)"],
  ["no catalogue", () => answer({ assets: [] }), "محتوای Asset Registry نامعتبر است"],
  [
    "a page of a captive portal",
    () => request.mockResolvedValueOnce(new Response("<html>")),
    "محتوای Asset Registry نامعتبر است",
  ],
  ["no network", () => undefined, "offline"],
])("the first load fails with %s, and the next one tries again", async (_, respond, message) => {
  const registry = open();
  respond();
  await expect(registry.load()).rejects.toThrow(message);
  expect(registry.hasLoadedOnce).toBe(false);
  answer(document(image));
  expect(await registry.load()).toEqual([image]);
});

test("a silent server is given up after 15 seconds", async () => {
  vi.useFakeTimers();
  request.mockReturnValueOnce(new Promise(() => {}));
  const load = expect(open().load()).rejects.toThrow("دریافت Asset Registry منقضی شد");
  await vi.advanceTimersByTimeAsync(15_000);
  await load;
  vi.useRealTimers();
  await expect(new AssetRegistry("").load()).rejects.toThrow("NEXT_PUBLIC_ASSET_REGISTRY_URL را تنظیم کن");
});
