import { request } from "node:http";
import type { Hono } from "hono";
import { expect, test, vi } from "vitest";
import { z } from "zod";
import { readBody } from "./body";
import { CallError } from "./errors";
import { startTestServer } from "./testing/test-server";

const sampleCalls = (api: Hono) =>
  api
    .post("/echo", async (context) =>
      context.json(await readBody(context, z.object({ name: z.string().optional() }), 100)),
    )
    .get("/busy", () => {
      throw new CallError(429, "rate_limited", "صبر کن", { retryAfter: 30 });
    })
    .get("/outage/:code", (context) => {
      throw Object.assign(new Error("connect"), { code: context.req.param("code") });
    })
    .get("/broken", () => {
      throw new Error("a fault of ours", { cause: new Error("deeper") });
    });

test("the server and its database answer", async () => {
  const server = await startTestServer();
  expect(await server.call("GET", "/health")).toMatchObject({ status: 200, answer: { status: "ok" } });
});

test.each([
  ["an unknown call", "GET", "/api/v1/nothing", undefined, 404, "not_found"],
  ["an unknown version", "GET", "/api/v9/health", undefined, 404, "not_found"],
  ["the bare folder of calls", "GET", "/api", undefined, 404, "not_found"],
  ["another method", "POST", "/api/v1/busy", "{}", 404, "not_found"],
  ["text that is no JSON", "POST", "/api/v1/echo", "{name", 400, "invalid_json"],
  ["a field of another type", "POST", "/api/v1/echo", '{"name":7}', 400, "invalid_body"],
  ["a body that is no object", "POST", "/api/v1/echo", "[]", 400, "invalid_body"],
  [
    "a body that is too large",
    "POST",
    "/api/v1/echo",
    `{"name":"${"a".repeat(100)}"}`,
    413,
    "body_too_large",
  ],
  ["a refusal", "GET", "/api/v1/busy", undefined, 429, "rate_limited"],
])(
  "%s is answered with a named error that other origins can read",
  async (_, method, path, body, status, code) => {
    const server = await startTestServer({ calls: [sampleCalls] });
    const response = await fetch(server.address + path, { method, body });
    expect(response.status).toBe(status);
    expect(await response.json()).toMatchObject({ error: { code, message: expect.stringMatching(/.+/) } });
    expect(response.headers.get("Access-Control-Allow-Origin")).toBe("*");
    expect(response.headers.get("Access-Control-Expose-Headers")).toContain("Retry-After");
    expect(response.headers.get("Retry-After")).toBe(status === 429 ? "30" : null);
  },
);

test("a body without a length is counted while it arrives", async () => {
  const server = await startTestServer({ calls: [sampleCalls] });
  const status = await new Promise((resolve, reject) => {
    const post = request(`${server.address}/api/v1/echo`, { method: "POST" }, (response) =>
      resolve(response.resume().statusCode),
    );
    post.on("error", reject);
    for (let part = 0; part < 20; part++) post.write(" ".repeat(50));
    post.end("{}");
  });
  expect(status).toBe(413);
});

test("an empty body counts as no fields", async () => {
  const server = await startTestServer({ calls: [sampleCalls] });
  expect(await server.call("POST", "/echo")).toMatchObject({ status: 200, answer: {} });
});

test("a failure of the server's own is logged without what the caller sent, and answered without its details", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const server = await startTestServer({ calls: [sampleCalls] });
  const { status, answer } = await server.call("GET", "/broken?code=12345", { token: "secret-token" });
  const logged = log.mock.calls.join("\n");
  log.mockRestore();

  expect(status).toBe(500);
  expect(answer).toEqual({ error: { code: "internal_error", message: expect.any(String) } });
  expect(logged).toMatch(
    /GET \/api\/v1\/broken failed: Error: a fault of ours[\s\S]*caused by Error: deeper/,
  );
  expect(logged).not.toMatch(/12345|secret-token/);
});

test("while the database is gone, phones are asked to come back soon", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const server = await startTestServer({ calls: [sampleCalls] });
  for (const code of ["57P03", "ECONNREFUSED", "EHOSTUNREACH", "EAI_AGAIN", "ENOTFOUND"])
    expect(await server.call("GET", `/outage/${code}`)).toMatchObject({ status: 503 });
  log.mockRestore();
});

test("no browser keeps an answer that has no rule of its own", async () => {
  const server = await startTestServer({ calls: [sampleCalls] });
  for (const path of ["/api/v1/echo", "/api/v1/busy", "/api/v1/nothing"]) {
    const response = await fetch(server.address + path, { method: "POST" });
    expect(response.headers.get("Cache-Control")).toBe("no-store");
  }
});

test.each([
  [0, 1],
  [1, 0],
])(
  "with REVERSE_PROXIES %i, calls through a proxy leave %i lines in the log",
  async (reverseProxies, lines) => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    const server = await startTestServer({ reverseProxies });
    await server.call("GET", "/health");
    expect(log).not.toHaveBeenCalled();
    for (let call = 0; call < 3; call++)
      await server.call("GET", "/health", { headers: { "X-Forwarded-For": "192.0.2.7" } });
    const logged = log.mock.calls.flat();
    log.mockRestore();
    expect(logged).toEqual(Array(lines).fill(expect.stringContaining("REVERSE_PROXIES isn't set")));
  },
);

test("a page of another origin may send a token and JSON", async () => {
  const server = await startTestServer();
  const response = await fetch(`${server.address}/api/v1/health`, {
    method: "OPTIONS",
    headers: { Origin: "https://localhost", "Access-Control-Request-Method": "POST" },
  });
  expect(response.ok).toBe(true);
  expect(response.headers.get("Access-Control-Allow-Headers")).toBe(
    "Authorization,Content-Type,Content-Encoding",
  );
  expect(response.headers.get("Access-Control-Allow-Methods")).toContain("POST");
});
