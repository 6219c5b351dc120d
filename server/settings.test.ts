import { resolve } from "node:path";
import { expect, test } from "vitest";
import { placeOf, readSettings } from "./settings";

test("without settings the server stands alone on its own port and files", () => {
  expect(readSettings({ PORT: "", SMS_GATEWAY_URL: "" })).toEqual({
    port: 3000,
    listenHost: undefined,
    dataDir: resolve("data"),
    databaseUrl: undefined,
    dataKey: undefined,
    smsGatewayUrl: undefined,
    reverseProxies: 0,
  });
});

test("ports that the system holds are taken over, unless they were meant for another process", () => {
  const held = { LISTEN_PID: String(process.pid), LISTEN_FDS: "2" };
  expect(readSettings(held).port).toEqual({ fd: 3 });
  expect(readSettings({ ...held, LISTEN_PID: "1" }).port).toBe(3000);
  expect(() => readSettings({ ...held, LISTEN_FDS: "1" })).toThrow("must have two ports");
});

test("the operator is told where the data are, but no password", () => {
  expect(placeOf({ dataDir: "/srv/data" })).toBe("/srv/data");
  const databaseUrl = "postgres://dorvik:secret@db.example.org:5433/dorvik?sslmode=verify-full";
  expect(placeOf({ dataDir: "/srv/data", databaseUrl })).toBe(
    "the database dorvik at db.example.org, and /srv/data",
  );
});

const AI = { AI_URL: "https://ai.example.org/v1/chat/completions", AI_MODEL: "small" };

test("a language model needs no more than its address and name", () => {
  expect(readSettings(AI).ai).toEqual({
    url: AI.AI_URL,
    model: "small",
    key: undefined,
    patience: 40_000,
    dailyPerDevice: 30,
    dailyTotal: 1000,
  });
});

test.each([
  [{ PORT: "eighty" }, "PORT must be"],
  [{ PORT: "70000" }, "PORT must be"],
  [{ REVERSE_PROXIES: "yes" }, "REVERSE_PROXIES must be"],
  [{ AI_URL: "https://ai.example.org/v1/chat/completions" }, "AI_MODEL must name"],
  [{ AI_URL: "https://name:secret@ai.example.org", AI_MODEL: "small" }, "AI_URL must be"],
  [{ ...AI, AI_KEY: "secret\nkey" }, "AI_KEY must be"],
  [{ ...AI, AI_TIMEOUT: "45" }, "AI_TIMEOUT must be"],
  [{ ...AI, AI_TIMEOUT: "0" }, "AI_TIMEOUT must be"],
  [{ DATA_KEY: "secret" }, "DATA_KEY must have"],
  [{ DATABASE_URL: "libsql://example.org?authToken=secret" }, "DATABASE_URL must be"],
  [{ DATABASE_URL: "postgres://dorvik:secret/word@example.org/dorvik" }, "DATABASE_URL must be"],
  [{ SMS_GATEWAY_URL: "sms.example.org?key=secret" }, "SMS_GATEWAY_URL must be"],
  [{ SMS_GATEWAY_URL: "https://name:secret@sms.example.org" }, "SMS_GATEWAY_URL must be"],
])("%o is refused in plain words and without its secrets", (environment, message) => {
  const read = () => readSettings(environment);
  expect(read).toThrow(message);
  expect(read).not.toThrow("secret");
});
