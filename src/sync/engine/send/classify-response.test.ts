import { expect, test, vi } from "vitest";
import { backoffMs } from "./backoff";
import { classifyResponse, parseRetryAfter } from "./classify-response";
import { syncLog } from "./sync-log";

const NOW = Date.parse("2026-11-09T08:00:00Z");

test.each([
  [204, null, "ok"],
  [401, "token_expired", "token_expired"],
  [401, null, "unauthorized"],
  [403, "sync_not_enabled", "not_enabled"],
  [403, "sync_withdrawn", "sync_withdrawn"],
  [403, "phone_required", "phone_required"],
  [403, "account_deleted", "account_deleted"],
  [403, "constructor", "client_error"],
  [409, "cursor_ahead", "reset_cursor"],
  [409, "sync_rejoin_pending", "rejoin_pending"],
  [409, "sync_not_withdrawn", "client_error"],
  [413, "body_too_large", "shrink"],
  [429, null, "rate_limited"],
  [500, null, "server_error"],
  [503, "restarting", "backoff"],
  [400, "invalid_body", "client_error"],
  [302, null, "client_error"],
])("status %i with code %s means %s", (status, code, meaning) => {
  const action = classifyResponse(status, code && { error: { code } }, null, NOW);
  expect(action.kind === "stop" ? action.reason : action.kind).toBe(meaning);
});

test.each([
  ["the header before the body", "30", { retryAfter: 5 }, 30_000],
  ["the body alone", null, { retryAfter: 5 }, 5000],
  ["an unreadable header", "soon", { retryAfter: 1.5 }, 1500],
  ["neither", null, { retryAfter: -1 }, null],
])("the server's wish to wait: %s", (_, header, error, retryAfterMs) => {
  expect(classifyResponse(429, { error }, header, NOW)).toMatchObject({ retryAfterMs });
});

test("a date to wait for may have passed", () => {
  expect(parseRetryAfter("Mon, 09 Nov 2026 08:01:00 GMT", NOW)).toBe(60_000);
  expect(parseRetryAfter("Mon, 09 Nov 2026 07:00:00 GMT", NOW)).toBe(0);
});

test("only codes and numbers of an answer are reported", () => {
  const detailOf = (error: object) => classifyResponse(400, { error }, null, NOW);
  expect(detailOf({ code: "Sara-1", scope: "a b", limit: "9" })).toMatchObject({
    detail: { http: 400, code: "other" },
  });
  expect(detailOf({ scope: "push", limit: 9 })).toMatchObject({
    detail: { http: 400, code: "unknown", scope: "push", limit: 9 },
  });

  const line = vi.spyOn(console, "info").mockReturnValue();
  syncLog("stop", { attempt: 2, http: Number.NaN }, { reason: "backoff", code: "name of a student" });
  expect(line).toHaveBeenCalledWith("[dorvik:sync]", "stop", '{"attempt":2} reason=backoff');
  line.mockRestore();
});

test.each([
  [0, null, 2000],
  [1, null, 2000],
  [8, null, 256_000],
  [9, null, 300_000],
  [99, null, 300_000],
  [3, 600_000, 600_000],
])("after failure %i with the server's %s, the wait is %i ms", (attempt, retryAfterMs, wait) => {
  expect(backoffMs(attempt, retryAfterMs)).toBe(wait);
});
