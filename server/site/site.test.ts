import { mkdirSync, writeFileSync } from "node:fs";
import { request } from "node:http";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import { startTestServer, temporaryFolder } from "../testing/test-server";

const script = "console.log('سلام');\n".repeat(200);

async function startSite() {
  const folder = temporaryFolder();
  const files = {
    "secret.txt": "outside",
    "web/index.html": "root",
    "web/404.html": "not found",
    "web/student/edit/index.html": "edit",
    "web/sw.js": "worker",
    "web/site.webmanifest": "{}",
    "web/assets/main-abc.js": script,
    "web/assets/font-abc.woff2": "font",
    "web/.fingerprint": "of the build",
  };
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), text);
  }
  return startTestServer({ siteDir: join(folder, "web") });
}

/** The path goes out as it is written, which `fetch` would not do; nor is the answer unpacked. */
function get(address: string, path: string, headers: Record<string, string> = {}) {
  return new Promise<{ status?: number; headers: NodeJS.Dict<string | string[]>; body: Buffer }>(
    (resolve, reject) => {
      const { hostname, port } = new URL(address);
      request({ hostname, port, path, headers }, async (response) => {
        const body = Buffer.concat(await response.toArray());
        resolve({ status: response.statusCode, headers: response.headers, body });
      })
        .on("error", reject)
        .end();
    },
  );
}

const immutable = "public, max-age=31536000, immutable";

test.each([
  ["/", 200, "root", "text/html; charset=utf-8", "no-store"],
  ["/student/edit", 200, "edit", "text/html; charset=utf-8", "no-store"],
  ["/student/edit/?id=1", 200, "edit", "text/html; charset=utf-8", "no-store"],
  ["/student/edit/index.html", 200, "edit", "text/html; charset=utf-8", "no-store"],
  ["/sw.js", 200, "worker", "text/javascript; charset=utf-8", "no-cache"],
  ["/site.webmanifest", 200, "{}", "application/manifest+json", "no-cache"],
  ["/assets/font-abc.woff2", 200, "font", "font/woff2", immutable],
  ["/assets/main-abc.js", 200, script, "text/javascript; charset=utf-8", immutable],
  ["/student", 404, "not found", "text/html; charset=utf-8", "no-store"],
  ["/assets/main-old.js", 404, "not found", "text/html; charset=utf-8", "no-store"],
  ["/../secret.txt", 404, "not found", "text/html; charset=utf-8", "no-store"],
  ["/..%2fsecret.txt", 404, "not found", "text/html; charset=utf-8", "no-store"],
  ["/.fingerprint", 404, "not found", "text/html; charset=utf-8", "no-store"],
  ["/%E0%A4%A", 404, "not found", "text/html; charset=utf-8", "no-store"],
])("%s is answered with %i", async (path, status, body, type, caching) => {
  const server = await startSite();
  const response = await get(server.address, path);
  expect(response).toMatchObject({
    status,
    headers: { "content-type": type, "cache-control": caching },
  });
  expect(response.body.toString()).toBe(body);
});

test("a file that has not changed is not sent again", async () => {
  const server = await startSite();
  const { headers } = await get(server.address, "/sw.js");
  const again = await get(server.address, "/sw.js", { "If-None-Match": `"other", ${headers.etag}` });
  expect(again.status).toBe(304);
  expect(again.body.length).toBe(0);
  expect((await get(server.address, "/", { "If-None-Match": String(headers.etag) })).status).toBe(200);
});

test.each([
  ["br, gzip", "br"],
  ["gzip, deflate", "gzip"],
  ["br;q=0, gzip;q=0.5", "gzip"],
  ["identity", undefined],
])("a client that accepts %s gets %s", async (accepted, encoding) => {
  const server = await startSite();
  const { headers, body } = await get(server.address, "/assets/main-abc.js", { "Accept-Encoding": accepted });
  expect(headers["content-encoding"]).toBe(encoding);
  expect(headers.vary).toBe("Accept-Encoding");
  expect(body.length < script.length / 10).toBe(encoding !== undefined);
  const unpacked = await fetch(`${server.address}/assets/main-abc.js`, {
    headers: { "Accept-Encoding": accepted },
  });
  expect(await unpacked.text()).toBe(script);
});
