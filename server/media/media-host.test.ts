import { randomBytes } from "node:crypto";
import { writeFileSync } from "node:fs";
import { request } from "node:http";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { listenWith } from "../listen";
import { temporaryFolder } from "../testing/test-server";
import { keepFile } from "./files";
import { listenForMedia } from "./listen";
import { createMediaHost } from "./media-host";
import { enter, writeRegistry } from "./registry";

/** Longer than one piece of a file that is read. */
const film = randomBytes(200_000);

async function startMediaHost() {
  const [folder, outside] = [temporaryFolder(), temporaryFolder()];
  writeFileSync(join(outside, "film.mp4"), film);
  const source = await keepFile(folder, join(outside, "film.mp4"));
  writeRegistry(folder, []);
  enter(folder, [{ id: "film", source, grades: [3] }]);
  const { port, close } = await listenWith(createMediaHost(folder), 0, "127.0.0.1");
  onTestFinished(close);
  return {
    folder,
    source,
    address: `http://127.0.0.1:${port}`,
    film: `http://127.0.0.1:${port}/${source.storageKey}`,
  };
}

test("the registry names a file that is whole, to be read by every page and kept for ever", async () => {
  const { address, source } = await startMediaHost();
  const registry = await fetch(`${address}/registry.json`, { headers: { Origin: "http://localhost:3000" } });
  expect(registry.headers.get("Access-Control-Allow-Origin")).toBe("*");
  const { assets } = await registry.json();
  expect(assets).toEqual([
    {
      id: "film",
      hash: expect.stringMatching(/^[0-9a-f]{64}$/),
      type: "video",
      storageKey: `assets/${source.hash}.mp4`,
      mimeType: "video/mp4",
      sizeBytes: film.length,
      tags: [],
      grades: [3],
      subjects: [],
    },
  ]);
  const response = await fetch(`${address}/${assets[0].storageKey}`);
  expect(Buffer.from(await response.arrayBuffer()).equals(film)).toBe(true);
  expect(Object.fromEntries(response.headers)).toMatchObject({
    "content-type": "video/mp4",
    "content-length": String(film.length),
    "cache-control": expect.stringContaining("immutable"),
    etag: `"${source.hash}"`,
    "access-control-expose-headers": "ETag, Content-Range",
  });
});

const last = film.length - 1;
test.each([
  ["the first byte", "bytes=0-0", 0, 0],
  ["a part in the middle", "bytes=70000-140000", 70_000, 140_000],
  ["the rest", "bytes=199000-", 199_000, last],
  ["the end", "bytes=-500", last - 499, last],
  ["more than there is", "bytes=100-999999", 100, last],
])("a player gets %s", async (_, Range, start, end) => {
  const { film: url } = await startMediaHost();
  const response = await fetch(url, { headers: { Range } });
  expect(response.status).toBe(206);
  expect(response.headers.get("Content-Range")).toBe(`bytes ${start}-${end}/${film.length}`);
  expect(Buffer.from(await response.arrayBuffer()).equals(film.subarray(start, end + 1))).toBe(true);
});

test.each([
  ["a range past the end", { Range: `bytes=${film.length}-` }, 416, 0],
  ["an empty end", { Range: "bytes=-0" }, 416, 0],
  ["several ranges, which no player asks for", { Range: "bytes=0-1,5-6" }, 200, film.length],
  ["a range that runs backwards", { Range: "bytes=5-2" }, 200, film.length],
])("%s is answered with the right status", async (_, headers, status, length) => {
  const { film: url } = await startMediaHost();
  const response = await fetch(url, { headers });
  expect(response.status).toBe(status);
  expect((await response.arrayBuffer()).byteLength).toBe(length);
});

test("other pages may ask for parts, and for the headers alone", async () => {
  const { film: url } = await startMediaHost();
  const preflight = await fetch(url, {
    method: "OPTIONS",
    headers: {
      Origin: "http://localhost:3000",
      "Access-Control-Request-Method": "GET",
      "Access-Control-Request-Headers": "range",
    },
  });
  expect(preflight.headers.get("Access-Control-Allow-Headers")).toBe("Range");
  const head = await fetch(url, { method: "HEAD" });
  expect(head.headers.get("Content-Length")).toBe(String(film.length));
});

test.each(["/", "/assets/", "/assets/../../secret", "/assets/..%2f..%2fregistry.json", "/../dorvik.db"])(
  "%s is not served",
  async (path) => {
    const { address } = await startMediaHost();
    // Written as it is, which `fetch` would not do.
    const status = await new Promise((resolve, reject) => {
      const { hostname, port } = new URL(address);
      request({ hostname, port, path }, (response) => resolve(response.resume().statusCode))
        .on("error", reject)
        .end();
    });
    expect(status).toBe(404);
  },
);

test("a port that another program has is no failure", async () => {
  const { address } = await startMediaHost();
  expect(await listenForMedia(temporaryFolder(), Number(new URL(address).port), "127.0.0.1")).toBeUndefined();
});
