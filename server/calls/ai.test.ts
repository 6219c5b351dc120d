import { expect, test, vi } from "vitest";
import { z } from "zod";
import { operate } from "../testing/operate";
import { DONE, piece, startProvider } from "../testing/provider";
import { startTestServer } from "../testing/test-server";

const MINUTE = 60_000;

async function start(limits: { dailyPerDevice?: number; dailyTotal?: number } = {}) {
  const provider = await startProvider();
  const server = await startTestServer({ ai: { ...provider.settings, ...limits } });
  const { token } = await server.register();
  let requests = 0;
  return {
    provider,
    server,
    token,
    /** Without a key the request is a new one. */
    ask(body: { key?: string; prompt?: string; maxTokens?: number } = {}, from = token) {
      const { key = `${requests++}`.padStart(21, "-"), prompt = "بنویس", maxTokens = 300 } = body;
      return server.call("POST", "/ai/generate", {
        token: from,
        body: { idempotencyKey: key, prompt, maxTokens },
      });
    },
  };
}

const key = "one_key-of-21-letters";

test("a prompt of the longest size is written to, and its text comes back unchanged", async () => {
  const { ask, provider } = await start();
  provider.answer = () => new Response(piece("```json\n[1]\n") + piece("```\n ") + DONE);
  expect(await ask({ prompt: "آ".repeat(9000), maxTokens: 4096 })).toMatchObject({
    status: 200,
    answer: { text: "```json\n[1]\n```\n " },
  });
});

test.each([
  ["without a device", { prompt: "آ" }, "no-token", 401, "unauthorized"],
  ["with a prompt that no screen sends", { prompt: "آ".repeat(9001) }, undefined, 413, "prompt_too_long"],
  ["with another kind of key", { key: "short" }, undefined, 400, "invalid_body"],
  ["for more than the model may write", { maxTokens: 4097 }, undefined, 400, "invalid_body"],
])("a request %s never reaches the provider", async (_, body, token, status, code) => {
  const { ask, provider } = await start();
  expect(await ask(body, token)).toMatchObject({ status, answer: { error: { code } } });
  expect(provider.asked).toEqual([]);
});

test("a server without a provider says so", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  const body = { idempotencyKey: key, prompt: "بنویس", maxTokens: 300 };
  expect(await server.call("POST", "/ai/generate", { token, body })).toMatchObject({
    status: 503,
    answer: { error: { code: "no_provider_configured" } },
  });
});

test("a key that is sent again gets the same answer, while the model writes and for two minutes after", async () => {
  const { ask, provider, server } = await start({ dailyPerDevice: 2 });
  let finish = () => {};
  const written = new Promise<void>((resolve) => {
    finish = resolve;
  });
  let texts = 0;
  provider.answer = async () => {
    await written;
    return new Response(piece(`متن ${++texts}`) + DONE);
  };
  const both = Promise.all([ask({ key }), ask({ key })]);
  await vi.waitFor(() => expect(provider.asked).toHaveLength(1));
  finish();
  expect((await both).map(({ answer }) => answer.text)).toEqual(["متن 1", "متن 1"]);
  server.advance(2 * MINUTE);
  expect((await ask({ key })).answer.text).toBe("متن 1");
  server.advance(1);
  expect((await ask({ key })).answer.text).toBe("متن 2");

  // Two answers were counted, not four. Another device's key is another one.
  expect((await ask()).answer.error.code).toBe("quota_exceeded");
  const { token } = await server.register();
  expect((await ask({ key }, token)).answer.text).toBe("متن 3");
});

test("requests of one moment can't pass a limit together, and the next day in Tehran begins anew", async () => {
  const { ask, provider, server, token: first } = await start({ dailyPerDevice: 3, dailyTotal: 4 });
  const codesOf = (answers: Awaited<ReturnType<typeof ask>>[]) =>
    answers.map(({ status, answer }) => answer.error?.code ?? status).sort();
  const { token } = await server.register();
  await server.signIn(first, "09121234567");
  await server.signIn(token, "09127654321");
  expect(codesOf(await Promise.all(Array.from({ length: 5 }, () => ask())))).toEqual([
    200,
    200,
    200,
    "quota_exceeded",
    "quota_exceeded",
  ]);
  expect(codesOf([await ask({}, token), await ask({}, token)])).toEqual([200, "free_capacity_exhausted"]);
  expect(provider.asked).toHaveLength(4);

  // It was eight in the morning.
  server.advance(16 * 60 * MINUTE - 1);
  expect((await ask()).status).toBe(429);
  server.advance(1);
  expect((await ask()).status).toBe(200);
});

test("a failure takes nothing from the day's answers, nor does a request that a killed server left behind", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const { ask, provider, server } = await start({ dailyPerDevice: 1 });
  const { answer } = provider;
  provider.answer = () => new Response("راز", { status: 500 });
  expect((await ask()).answer.error.code).toBe("provider_unavailable");
  await server.database.run("UPDATE ai_requests SET outcome = NULL");
  expect((await ask()).answer.error.code).toBe("quota_exceeded");
  server.advance(MINUTE);
  provider.answer = answer;
  expect((await ask()).status).toBe(200);
  log.mockRestore();
});

test("the operator sees what became of the texts, for 30 days and without a word of them", async () => {
  const { ask, server } = await start({ dailyPerDevice: 2 });
  expect(await operate(server, "ai")).toBe("No text was asked for yet.");
  for (let request = 0; request < 3; request++) await ask({ prompt: "راز" });
  server.advance(24 * 60 * MINUTE);
  await ask({ prompt: "راز" });
  expect(await operate(server, "ai")).toBe(
    "2026-10-10 · written 2 · quota_exceeded 1\n2026-10-11 · written 1",
  );

  const rows = await server.database.select(z.unknown(), "SELECT * FROM ai_requests");
  expect(JSON.stringify(rows)).not.toMatch(/راز|سلام/);
  server.advance(29 * 24 * 60 * MINUTE);
  await server.cleanUp();
  expect(await operate(server, "ai")).toBe("2026-10-11 · written 1");
});

test("devices without a number share half of the day's texts, and leave the rest to teachers with one", async () => {
  const { ask, server, token } = await start({ dailyTotal: 5 });
  const statuses: number[] = [];
  for (let count = 0; count < 4; count++) {
    const { token: stranger } = await server.register();
    statuses.push((await ask({}, stranger)).status);
    // Whoever takes her account back has had her text all the same.
    await server.call("POST", "/account/delete", { token: stranger, body: { confirm: "حذف" } });
  }
  expect(statuses).toEqual([200, 200, 200, 503]);
  await server.signIn(token, "09121234567");
  expect([(await ask()).status, (await ask()).status, (await ask()).status]).toEqual([200, 200, 503]);
});
