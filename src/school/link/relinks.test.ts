import { beforeEach, expect, test } from "vitest";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { flushPendingRelinks, sendRelinks } from "./relinks";

const CALL = "POST /organization/links/l1/relink";
const KEY = `dorvik-fx1-relink-pending:${db.name}`;
const pair = (orgStudentId: string, studentRecordId: string) => ({ orgStudentId, studentRecordId });

freshDatabase();
let server: ReturnType<typeof installServer>;
beforeEach(async () => {
  localStorage.clear();
  server = installServer();
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ deviceToken: "token-1" });
});

test("pairs that can't be sent wait, and a later pair takes the place of an earlier one", async () => {
  server.refuse(CALL, 429, { code: "rate_limited" });
  expect(await sendRelinks("l1", [pair("a", "old"), pair("b", "mine")])).toBe("pending");
  server.answer(CALL, () => ({ relinked: 2 }));
  expect(await sendRelinks("l1", [])).toBe("sent");
  const sending = [sendRelinks("l1", [pair("a", "new")], { againAfterPush: true }), flushPendingRelinks()];
  await Promise.all(sending);
  const [, ...sent] = server.bodiesOf(CALL);
  expect(sent).toEqual([
    { pairs: [pair("a", "new"), pair("b", "mine")] },
    { pairs: [pair("a", "new"), pair("b", "mine")] },
  ]);
  expect(localStorage.getItem(KEY)).toBeNull();
});

test("pairs are kept before they go out: the page may be closed while the network is stalled", async () => {
  server.answer(CALL, () => {
    expect(localStorage.getItem(KEY)).toBe(JSON.stringify({ l1: [pair("a", "mine")] }));
    return { relinked: 1 };
  });
  expect(await sendRelinks("l1", [pair("a", "mine")])).toBe("sent");
  expect(localStorage.getItem(KEY)).toBeNull();
});

test("pairs that the server refuses for good don't wait", async () => {
  server.refuse(CALL, 404, { code: "link_not_found" });
  expect(await sendRelinks("l1", [pair("a", "mine")])).toEqual({ error: "link_not_found" });
  expect(localStorage.getItem(KEY)).toBeNull();
});
