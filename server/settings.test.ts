import { resolve } from "node:path";
import { expect, test } from "vitest";
import { readSettings } from "./settings";

test("without settings the server stands alone on its own port and files", () => {
  expect(readSettings({ PORT: "", SMS_GATEWAY_URL: "" })).toEqual({
    port: 3000,
    dataDir: resolve("data"),
    databaseUrl: undefined,
    dataKey: undefined,
    smsGatewayUrl: undefined,
    reverseProxies: 0,
  });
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
  [{ SMS_GATEWAY_URL: "sms.example.org?key=secret" }, "SMS_GATEWAY_URL must be"],
  [{ SMS_GATEWAY_URL: "https://name:secret@sms.example.org" }, "SMS_GATEWAY_URL must be"],
])("%o is refused in plain words and without its secrets", (environment, message) => {
  const read = () => readSettings(environment);
  expect(read).toThrow(message);
  expect(read).not.toThrow("secret");
});
