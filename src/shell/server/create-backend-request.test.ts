import { afterEach, expect, test, vi } from "vitest";
import { z } from "zod/mini";
import { setOnline } from "@/testing/fake-browser";
import { installServer } from "@/testing/fake-server";
import { BackendError, NetworkError } from "./backend-errors";
import { type BackendRequestOptions, createBackendRequest } from "./create-backend-request";

const CALL = { method: "POST", path: "/crash", body: {} } as const;

afterEach(() => {
  vi.useRealTimers();
});

/** A client of two servers, the first of which answers as given and the second well. */
function twoServers(first: () => object | string | Promise<object>) {
  const server = installServer();
  const answer = ({ base }: { base: string }) => (base === "https://one/api" ? first() : { from: "two" });
  server.answer("POST /crash", answer);
  server.answer("GET /messages", answer);
  const remember = vi.fn(async () => {});
  const request = createBackendRequest({
    resolve: async () => ["https://one/api//", "https://two/api"],
    remember,
  });
  return {
    request: (options: BackendRequestOptions) => request(options),
    remember,
    asked: () => server.calls.map(({ base }) => base.at(8)),
  };
}

const gone = () => Promise.reject(new TypeError("Failed to fetch"));
const refusal = { code: "otp_invalid", message: "کد درست نیست", attemptsRemaining: 3 };

test.each([
  ["an answer", () => ({ from: "one" }), { from: "one" }, "o"],
  ["an empty answer", () => new Response(null, { status: 204 }), null, "o"],
  ["a refused connection", gone, { from: "two" }, "ot"],
  ["a proxy's error page", () => new Response("<h1>502</h1>", { status: 502 }), { from: "two" }, "ot"],
  ["a sign-in page of the café", () => "<html>", { from: "two" }, "ot"],
])("after %s the client has its answer", async (_, first, expected, asked) => {
  const { request, ...seen } = twoServers(first);
  expect(await request(CALL)).toEqual(expected);
  expect(seen.asked().join("")).toBe(asked);
  expect(seen.remember).toHaveBeenCalledOnce();
});

test("an answer of another form is no answer, and the call isn't made again", async () => {
  const server = installServer();
  server.answer("GET /messages", ({ path }) => ({ messages: path === "/messages?good" ? [] : "none" }));
  const request = createBackendRequest({
    resolve: async () => ["https://one/api"],
    remember: async () => {},
  });
  const call = {
    method: "GET",
    answer: async () => z.object({ messages: z.array(z.string()) }),
    onAnswerFrom: vi.fn(),
  } as const;
  expect(await request({ ...call, path: "/messages?good" })).toEqual({ messages: [] });
  expect(call.onAnswerFrom).toHaveBeenCalledExactlyOnceWith("https://one/api/v1/messages?good");
  await expect(request({ ...call, path: "/messages" })).rejects.toThrow(NetworkError);
  expect(server.calls).toHaveLength(2);

  const answer = () => Promise.reject(new TypeError("Failed to fetch"));
  await expect(request({ ...call, path: "/messages", answer })).rejects.toThrow(NetworkError);
  expect(server.calls).toHaveLength(2);
});

test.each([
  [400, JSON.stringify({ error: refusal }), "otp_invalid", "کد درست نیست"],
  [500, "", "unknown", "HTTP 500"],
  [500, '"oops"', "unknown", "HTTP 500"],
])("the refusal %i %s is final", async (status, body, code, message) => {
  const { request, asked } = twoServers(() => new Response(body, { status }));
  const error = await request(CALL).catch((thrown: unknown) => thrown);
  expect(error).toBeInstanceOf(BackendError);
  expect(error).toMatchObject({ code, message, status });
  if (code === "otp_invalid") expect((error as BackendError).numeric("attemptsRemaining")).toBe(3);
  expect(asked()).toEqual(["o"]);
});

test.each([
  ["says nothing", () => new Promise<object>(() => {})],
  ["stalls within its answer", () => new Response(new ReadableStream())],
])("a server that %s holds nobody up", async (_, first) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { request, asked } = twoServers(first);
  const answer = request({ ...CALL, timeoutMs: 15_000 });
  while (asked().length < 2) await vi.advanceTimersByTimeAsync(15_000);
  expect(await answer).toEqual({ from: "two" });
});

test.each([
  ["GET", "/messages", true, "ototot"],
  ["GET", "/messages", false, "ot"],
  ["POST", "/crash", true, "ot"],
] as const)("a failed %s %s while online is %s", async (method, path, isOnline, expected) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  setOnline(isOnline);
  const server = installServer();
  server.disconnect();
  const request = createBackendRequest({
    resolve: async () => ["https://one/api", "https://two/api"],
    remember: async () => {},
  });
  let failure: unknown;
  request({ method, path }).catch((error: unknown) => {
    failure = error;
  });
  while (!failure) await vi.advanceTimersByTimeAsync(1000);
  expect(failure).toEqual(new NetworkError("Failed to fetch"));
  expect(server.calls.map(({ base }) => base.at(8)).join("")).toBe(expected);
});
