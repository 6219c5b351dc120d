import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { describe, expect, test } from "vitest";
import type { SyncPullPage, SyncPushResponse } from "@/store/core/wire";
import { operate } from "../testing/operate";
import { isPostgres } from "../testing/test-database";
import { startTestServer } from "../testing/test-server";

const PHONE = "09121234567";
const DAY = 24 * 60 * 60 * 1000;

type Server = Awaited<ReturnType<typeof startTestServer>>;

/** A device that is signed in to the teacher's account. */
async function device(server: Server, phone = PHONE) {
  const { token } = await server.register();
  server.advance(60_000);
  await server.signIn(token, phone);
  return {
    token,
    async push(batchId: string, ...changes: unknown[]): Promise<SyncPushResponse> {
      const deviceTime = new Date(server.now()).toISOString();
      return (await server.call("POST", "/sync/push", { token, body: { batchId, deviceTime, changes } }))
        .answer;
    },
    async pull(query = "cursor=0&limit=500"): Promise<SyncPullPage> {
      return (await server.call("GET", `/sync/pull?${query}`, { token })).answer;
    },
    post: (path: string, body: unknown = {}) => server.call("POST", `/sync/${path}`, { token, body }),
    status: async () => (await server.call("GET", "/sync/status", { token })).answer,
  };
}

const pushBytes = (server: Server, token: string, body: Buffer<ArrayBuffer>) =>
  fetch(`${server.address}/api/v1/sync/push`, {
    method: "POST",
    headers: { Authorization: `Bearer ${token}`, "Content-Encoding": "gzip" },
    body,
  });

const editedAt = "2026-10-05T05:59:00.000Z";
const record = (entity: string, id: string, payload: object | null, baseSeq = 0) => ({
  entity,
  id,
  baseSeq,
  editedAt,
  ...(payload ? { op: "upsert", payload } : { op: "delete" }),
});
const sara = {
  classroomId: "c1",
  firstName: "سارا",
  nationalCode: "0499370899",
  specialNeeds: ["adhd"],
  familyStatus: { parentsStatus: "divorced", notes: "پیش مادربزرگ" },
  schoolFile: { specialNeeds: ["gifted"] },
};

test("what one device sends another one pulls", async () => {
  const server = await startTestServer();
  const [phone, computer] = [await device(server), await device(server)];
  const entries = { s1: { status: "late", editedAt }, s2: { del: 1, editedAt } };
  const header = { classroomId: "c1", date: "2026-10-05" };
  const day = { entity: "attendanceDay", id: "ad_c1", op: "patch", baseSeq: 0, payload: header, entries };
  const answer = await phone.push(
    "batch",
    record("students", "s1", sara),
    record("classrooms", "c1", null),
    day,
  );
  expect(answer).toEqual({
    processed: 3,
    results: [
      { id: "s1", status: "applied", seq: 1 },
      { id: "c1", status: "applied", seq: 2 },
      { entity: "attendanceDay", status: "applied", seq: 3 },
    ],
    serverTime: new Date(server.now()).toISOString(),
    clockSkewMs: 0,
    gen: expect.stringMatching(/.+/),
    limits: { maxChanges: 500, maxBytes: 262144, maxRecordBytes: 131072 },
  });

  const t = Date.parse(editedAt);
  const students = { seq: 1, entity: "students", id: "s1", deleted: false, payload: sara, t };
  expect(await computer.pull()).toEqual({
    changes: [
      students,
      { seq: 2, entity: "classrooms", id: "c1", deleted: true, payload: null, t },
      {
        seq: 3,
        entity: "attendanceDay",
        id: "ad_c1",
        header,
        entries: { s1: { ...entries.s1, s: 3, t }, s2: { ...entries.s2, s: 3, t } },
      },
    ],
    nextCursor: 3,
    hasMore: false,
    lastSeq: 3,
    serverTime: answer.serverTime,
    gen: answer.gen,
  });
  expect(await computer.pull("cursor=0&limit=500&entities=students,exams")).toMatchObject({
    changes: [students],
    entities: ["exams", "students"],
  });
  expect(await computer.pull("cursor=3&limit=500")).toMatchObject({ changes: [], nextCursor: 3, lastSeq: 3 });
  expect(await computer.status()).toMatchObject({
    hasServerData: true,
    counts: { classrooms: 0, students: 1 },
    lastSeq: 3,
    withdrawn: false,
  });
  // Another teacher's account holds nothing of it.
  expect(await (await device(server, "09127654321")).pull()).toMatchObject({ changes: [], lastSeq: 0 });
});

test("a repeated batch is answered as before and stores nothing twice, also when it comes packed", async () => {
  const server = await startTestServer();
  const { push, pull, token } = await device(server);
  const first = await push("batch", record("dailyNotes", "dn", { content: "first" }));
  await push("next", record("dailyNotes", "dn", { content: "second" }, 1));

  server.advance(5000);
  const changes = [record("dailyNotes", "dn", { content: "first" })];
  const body = JSON.stringify({ batchId: "batch", deviceTime: "2026-10-10T04:00:00Z", changes });
  const response = await pushBytes(server, token, gzipSync(body));
  expect(response.headers.get("X-Sync-Replayed")).toBe("1");
  expect(response.headers.get("Accept-Encoding")).toBe("gzip");
  const serverTime = new Date(server.now()).toISOString();
  const clockSkewMs = server.now() - Date.parse("2026-10-10T04:00:00Z");
  expect(await response.json()).toEqual({ ...first, serverTime, clockSkewMs });
  expect(await pull()).toMatchObject({ changes: [{ seq: 2, payload: { content: "second" } }] });
});

test.skipIf(isPostgres)(
  "what is most personal about a student is readable in no file of the server",
  async () => {
    const server = await startTestServer();
    const { push } = await device(server);
    await push("batch", record("students", "s1", sara));
    // The stored answer holds the whole student who has won.
    const { results } = await push("late", record("students", "s1", { ...sara, firstName: "x" }));
    expect(results).toMatchObject([{ status: "lost", winner: { payload: sara } }]);

    const files = readdirSync(server.dataDir).map((file) => readFileSync(join(server.dataDir, file), "utf8"));
    expect(files.join()).toContain("سارا");
    for (const secret of ["0499370899", "adhd", "divorced", "مادربزرگ", "gifted"])
      expect(files.join()).not.toContain(secret);
  },
);

test("pages with rows come packed for whoever takes them so", async () => {
  const server = await startTestServer();
  const { token, push } = await device(server);
  await push("1", record("exams", "e", { title: "old" }));
  const encodingOf = async (cursor: number, accepted: string) => {
    const options = { token, headers: { "Accept-Encoding": accepted } };
    const { headers, answer } = await server.call("GET", `/sync/pull?cursor=${cursor}`, options);
    expect(answer).toMatchObject({ nextCursor: 1, lastSeq: 1, hasMore: false });
    return headers.get("Content-Encoding");
  };
  expect([await encodingOf(0, "gzip"), await encodingOf(0, "identity"), await encodingOf(1, "gzip")]).toEqual(
    ["gzip", null, null],
  );
});

test("pages hold what fits, at least one row, and together every row once in its newest state", async () => {
  const server = await startTestServer();
  const { push, pull } = await device(server);
  const large = (id: string) => record("dailyNotes", id, { content: "a".repeat(120_000) });
  await push("1", large("a"), large("b"), record("exams", "e", { title: "old" }));
  await push(
    "2",
    large("c"),
    record("exams", "e", { title: "new" }, 3),
    record("exams", "f", { title: "f" }),
  );

  const pages: string[][] = [];
  for (let [cursor, hasMore] = [0, true]; hasMore; ) {
    const page = await pull(`cursor=${cursor}&limit=2`);
    pages.push(page.changes.map(({ id }) => id));
    cursor = page.nextCursor;
    hasMore = page.hasMore;
  }
  expect(pages).toEqual([["a", "b"], ["c", "e"], ["f"]]);
  const byBytes = await pull();
  expect(byBytes).toMatchObject({ hasMore: true, nextCursor: 2, lastSeq: 6 });
});

describe("refusals", () => {
  const batch = { batchId: "b", deviceTime: editedAt, changes: [] };
  const manyChanges = Array.from({ length: 501 }, () => ({}));
  test.each([
    ["push", { ...batch, changes: manyChanges }, 413, "body_too_large"],
    ["push", { changes: [] }, 400, "invalid_body"],
    ["push", { batchId: "b" }, 400, "invalid_body"],
    ["withdraw", {}, 400, "invalid_body"],
    ["rejoin", { confirm: "rejoin", version: "1405-2" }, 409, "sync_not_withdrawn"],
  ])("POST /sync/%s %#", async (path, body, status, code) => {
    const server = await startTestServer();
    const { post } = await device(server);
    expect(await post(path, body)).toMatchObject({ status, answer: { error: { code } } });
  });

  test.each([
    ["cursor=0&entities=students,secrets", 400, "unknown_entity"],
    ["cursor=1", 409, "cursor_ahead"],
  ])("GET /sync/pull?%s", async (query, status, code) => {
    const server = await startTestServer();
    const { token } = await device(server);
    const answer = await server.call("GET", `/sync/pull?${query}`, { token });
    expect(answer).toMatchObject({ status, answer: { error: { code } } });
    expect(answer.headers.get("Accept-Encoding")).toBe("gzip");
  });

  test.each([
    ["unpacks to more than a megabyte", gzipSync("a".repeat(1024 * 1024 + 1)), 413, "body_too_large"],
    ["ends too early", gzipSync(JSON.stringify(batch)).subarray(0, 40), 400, "invalid_body"],
    ["isn't packed at all", Buffer.from(JSON.stringify(batch)), 400, "invalid_body"],
  ])("a packed body that %s", async (_, body, status, code) => {
    const server = await startTestServer();
    const response = await pushBytes(server, (await device(server)).token, body);
    expect({ status: response.status, answer: await response.json() }).toMatchObject({
      status,
      answer: { error: { code } },
    });
  });

  test("a device that isn't signed in, and one whose account was deleted", async () => {
    const server = await startTestServer();
    const { token: nameless } = await server.register();
    const { token } = await device(server);
    await server.database.run("UPDATE accounts SET deleted_at = 1 WHERE phone = ?", [PHONE]);
    for (const [caller, status, code] of [
      [undefined, 401, "unauthorized"],
      [nameless, 401, "unauthorized"],
      [token, 403, "account_deleted"],
    ] as const)
      for (const path of ["push", "initial-done", "notice", "withdraw", "rejoin"])
        expect(await server.call("POST", `/sync/${path}`, { token: caller, body: {} })).toMatchObject({
          status,
          answer: { error: { code } },
        });
  });
});

const withdraw = { confirm: "withdraw" };
const rejoin = { confirm: "rejoin", version: "1405-2" };

test("withdrawn data stay for thirty days and then go, but other devices still learn of deletions", async () => {
  const server = await startTestServer();
  const { push, pull, post, status } = await device(server);
  const sheet = {
    entity: "examSheet",
    id: "es",
    op: "patch",
    baseSeq: 0,
    payload: { examId: "e", classroomId: "c1" },
    entries: { s1: { level: "good", editedAt }, s2: { del: 1, editedAt } },
  };
  const deletion = record("exams", "e", null);
  const { gen } = await push("batch", record("students", "s1", sara), deletion, sheet);

  const withdrawn = await post("withdraw", withdraw);
  const purgeAfter = new Date(server.now() + 30 * DAY).toISOString();
  expect(withdrawn.answer).toEqual({ withdrawnAt: new Date(server.now()).toISOString(), purgeAfter });
  server.advance(DAY);
  expect((await post("withdraw", withdraw)).answer).toEqual(withdrawn.answer);
  for (const path of ["push", "initial-done", "notice"])
    expect(await post(path)).toMatchObject({ status: 403, answer: { error: { code: "sync_withdrawn" } } });

  server.advance(28 * DAY);
  await server.cleanUp();
  expect(await status()).toMatchObject({ hasServerData: false, withdrawn: true, counts: { students: 1 } });
  server.advance(DAY);
  await server.cleanUp();
  expect(await status()).toMatchObject({ withdrawn: true, counts: { students: 0 }, lastSeq: 3 });

  expect(await post("rejoin", rejoin)).toMatchObject({ status: 200, answer: {} });
  const page = await pull();
  expect(page.gen).not.toBe(gen);
  expect(page.changes).toEqual([
    { seq: 2, entity: "exams", id: "e", deleted: true, payload: null, t: Date.parse(editedAt) },
    {
      seq: 3,
      entity: "examSheet",
      id: "es",
      header: sheet.payload,
      entries: { s2: { ...sheet.entries.s2, s: 3, t: Date.parse(editedAt) } },
    },
  ]);
  expect((await push("later", record("students", "s1", sara))).results).toMatchObject([{ seq: 4 }]);
});

test("a return takes the old data away at once, however many there are", async () => {
  const server = await startTestServer();
  const { push, pull, post, status } = await device(server);
  for (const part of [0, 1, 2]) {
    const rows = Array.from({ length: 400 }, (_, index) => record("homework", `${part}-${index}`, {}));
    await push(String(part), ...rows);
  }
  await post("withdraw", withdraw);
  await post("rejoin", rejoin);
  expect(await status()).toMatchObject({ hasServerData: false, withdrawn: false, lastSeq: 0 });
  expect(await pull()).toMatchObject({ changes: [] });
  // The answer to the old batch is gone with its rows.
  expect((await push("0", record("homework", "0-0", {}))).results).toMatchObject([{ seq: 1201 }]);
});

test("after the database was set back, devices are told so and no number is given twice", async () => {
  const server = await startTestServer();
  const { push, pull } = await device(server);
  const { gen } = await push("batch", record("exams", "e", {}));
  const seqs = new Set<number | undefined>([1]);
  for (const id of ["first", "second"]) {
    // The same copy comes back both times.
    await server.database.run("UPDATE sync_accounts SET seq = 1");
    server.advance(60_000);
    await operate(server, "restored");
    expect((await pull("cursor=500")).gen).not.toBe(gen);
    seqs.add((await push(id, record("exams", id, {}))).results[0]?.seq);
  }
  expect(seqs.size).toBe(3);
});

test("a device that knows more than the database tells all others that it was set back", async () => {
  const server = await startTestServer();
  const { push, pull } = await device(server);
  const { gen } = await push("batch", record("exams", "a", {}), record("exams", "b", {}));
  await server.database.run("UPDATE sync_accounts SET seq = 1");
  expect(await pull("cursor=1")).toMatchObject({ gen });
  expect(await pull("cursor=2")).toMatchObject({ error: { code: "cursor_ahead" } });
  expect((await pull("cursor=1")).gen).not.toBe(gen);
  const [verdict] = (await push("next", record("exams", "c", {}))).results;
  expect(verdict?.seq).toBeGreaterThan(2);
});

test.each([
  ["edits", [record("exams", "c", {}), record("exams", "d", {}, 2)], {}],
  ["has pulled", [record("exams", "c", {})], { "X-Sync-Cursor": "2" }],
])("whoever %s what the database has lost gets no number given before", async (_, changes, headers) => {
  const server = await startTestServer();
  const { token, push, pull } = await device(server);
  const { gen } = await push("batch", record("exams", "a", {}), record("exams", "b", {}));
  await server.database.run("UPDATE sync_accounts SET seq = 1");
  const body = { batchId: "next", deviceTime: "", changes };
  const { answer } = await server.call("POST", "/sync/push", { token, body, headers });
  expect(answer.gen).not.toBe(gen);
  for (const { seq } of answer.results) expect(seq).toBeGreaterThan(2);
  expect((await pull("cursor=2")).gen).toBe(answer.gen);
});

test("two teachers never meet, though their rows have the same names", async () => {
  const server = await startTestServer();
  const [mine, hers] = [await device(server), await device(server, "09129876543")];
  await mine.push(
    "batch",
    record("teachers", "teacher", { fullName: "مریم" }),
    record("students", "s1", sara),
  );
  const answer = await hers.push("batch", record("teachers", "teacher", { fullName: "زهرا" }));
  expect(answer.results).toEqual([{ id: "teacher", status: "applied", seq: 1 }]);
  expect((await hers.pull()).changes).toMatchObject([{ id: "teacher", payload: { fullName: "زهرا" } }]);
  expect((await mine.pull()).changes).toMatchObject([{ payload: { fullName: "مریم" } }, { id: "s1" }]);
});
