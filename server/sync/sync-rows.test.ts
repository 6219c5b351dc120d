import fc from "fast-check";
import { expect, test } from "vitest";
import { anyChange } from "../testing/sync-changes";
import { startTestServer } from "../testing/test-server";
import type { Account } from "./rules/account";
import { skipLostNumbers } from "./rules/set-back";
import { pulledChangeOf } from "./rules/stored-rows";
import { takeChanges } from "./rules/take-changes";

test("batch after batch, the database keeps exactly what the rules decide", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  await server.signIn(token, "09121234567");
  const expected: Account = { seq: 0, rows: new Map() };

  for (const [index, changes] of fc.sample(fc.array(anyChange), { numRuns: 200, seed: 22 }).entries()) {
    const body = { batchId: String(index), deviceTime: new Date(server.now()).toISOString(), changes };
    const { answer } = await server.call("POST", "/sync/push", { token, body });
    skipLostNumbers(expected, changes, server.now());
    const results = takeChanges(expected, changes, { now: server.now(), clockSkewMs: 0 });
    expect(answer.results).toEqual(JSON.parse(JSON.stringify(results)));
  }
  const { answer } = await server.call("GET", "/sync/pull?cursor=0", { token });
  const rows = [...expected.rows.values()].sort((a, b) => a.seq - b.seq);
  expect(answer.changes).toEqual(JSON.parse(JSON.stringify(rows.map(pulledChangeOf))));
});
