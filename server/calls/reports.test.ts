import { expect, test } from "vitest";
import { z } from "zod";
import { startTestServer } from "../testing/test-server";

const report = {
  name: "TypeError",
  message: "x is null",
  stack: "at save (app.js:1:2)",
  context: "/home",
  kind: "unhandled",
  occurredAt: "2026-10-10T04:30:00.000Z",
  deviceId: "claimed",
  platform: "web",
  appVersion: "1.7.10",
  versionCode: 40,
};

async function start() {
  const server = await startTestServer();
  const rows = (table: string) =>
    server.database.select(z.record(z.string(), z.unknown()), `SELECT * FROM ${table} ORDER BY id`);
  return { ...server, rows };
}

test.each([
  [
    "null and missing fields",
    { reports: [{ ...report, name: null, versionCode: null, stack: undefined }] },
    1,
  ],
  ["fields of another type", { reports: [{ ...report, message: 7, versionCode: "40", context: {} }] }, 1],
  ["texts that are too long", { reports: [{ ...report, stack: "a".repeat(100_000) }] }, 1],
  ["an empty report", { reports: [{}] }, 1],
  ["something else among the reports", { reports: [null, "text", report] }, 1],
  [
    "more reports than agreed",
    { reports: Array.from({ length: 12 }, (_, index) => ({ ...report, name: `${index}` })) },
    10,
  ],
  ["no list of reports", { reports: "none" }, 0],
  ["nothing", {}, 0],
])("crash reports with %s are taken", async (_, body, stored) => {
  const server = await start();
  expect(await server.call("POST", "/crash", { body })).toMatchObject({ status: 200, answer: {} });
  const rows = await server.rows("crash_reports");
  expect(rows).toHaveLength(stored);
  expect(JSON.stringify(rows).length).toBeLessThan(10_000);
});

test("reports that arrive twice are kept once, and the token alone says whose they are", async () => {
  const server = await start();
  const { token, deviceId } = await server.register();
  const body = { reports: [report, { ...report, message: "another" }] };
  await Promise.all([1, 2, 3].map(() => server.call("POST", "/crash", { token, body })));
  await server.call("POST", "/crash", { body });
  const rows = await server.rows("crash_reports");
  expect(rows.map((row) => row.device_id)).toEqual([deviceId, deviceId, null, null]);
});

test("the oldest crash reports make room, so that no device can fill the disk", async () => {
  const server = await start();
  await server.database.run(
    `INSERT INTO crash_reports (kind, name, message, stack, context, platform, app_version, occurred_at, received_at)
      WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 10000)
      SELECT '', i, '', '', '', '', '', i, 0 FROM n`,
  );
  await server.call("POST", "/crash", { body: { reports: [report] } });
  const rows = await server.rows("crash_reports");
  expect([rows.length, rows[0]?.name, rows.at(-1)?.name]).toEqual([10_000, "2", "TypeError"]);
});

test("feedback is taken in any form, kept once when it arrives twice, and again when it is meant again", async () => {
  const server = await start();
  const { token } = await server.register();
  const send = (body: object) => server.call("POST", "/feedback", { token, body });
  const body = { kind: "bug", message: "دکمه کار نمی‌کند", context: "/home", deviceId: null, accountId: null };
  await Promise.all([send(body), send(body)]);
  expect(await server.rows("feedback")).toMatchObject([{ kind: "bug", message: body.message, platform: "" }]);
  server.advance(60 * 60 * 1000);
  await send(body);
  expect((await send({ kind: 7, message: null })).status).toBe(200);
  expect((await send({ message: "آ".repeat(100_000) })).status).toBe(200);
  expect((await server.rows("feedback")).map((row) => String(row.message).length)).toEqual([16, 16, 0, 4000]);
});

test("strangers can't flood the table of what teachers wrote", async () => {
  const server = await start();
  const send = (number: number) => server.call("POST", "/feedback", { body: { message: `${number}` } });
  const answers = await Promise.all(Array.from({ length: 35 }, (_, number) => send(number)));
  expect(answers.filter(({ status }) => status === 429)).toHaveLength(5);
  server.advance(60 * 60 * 1000);
  expect((await send(36)).status).toBe(200);
});

test.each(["/crash", "/feedback"])(
  "%s with a token that counts no more is refused, without one it is taken",
  async (path) => {
    const server = await start();
    const { token, deviceId } = await server.register();
    await server.call("POST", "/devices/revoke", { token, body: { deviceId, logout: true } });
    expect(await server.call("POST", path, { token, body: {} })).toMatchObject({
      status: 401,
      answer: { error: { code: "unauthorized" } },
    });
    expect((await server.call("POST", path, { body: {} })).status).toBe(200);
  },
);
