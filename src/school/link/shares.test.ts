import { beforeEach, expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer, type ServerCall } from "@/testing/fake-server";
import { loadAnew } from "@/testing/load-anew";
import type { ShareScope } from "./school-offer-api";

const KEY = "dorvik-m5-share-pending";
const NOTHING = { behavior: false, behaviorReason: false, meetings: false, notes: false };
const ALL_ON: ShareScope = { aggregate: true, detail: true, categories: { ...NOTHING, notes: true } };
const ALL_OFF: ShareScope = { aggregate: false, detail: false, categories: NOTHING };

freshDatabase();
let server: ReturnType<typeof installServer>;
/** What the server holds, by link. */
let shares: Record<string, ShareScope & { updatedAt: string | null }>;
let isOnline: boolean;

beforeEach(async () => {
  localStorage.clear();
  isOnline = true;
  shares = { l1: { ...ALL_OFF, updatedAt: null }, l2: { ...ALL_OFF, updatedAt: null } };
  server = installServer();
  answer("GET /organization/shares", () => ({
    shares: Object.entries(shares).map(([linkId, share]) => ({ linkId, ...share })),
  }));
  for (const linkId of Object.keys(shares)) {
    answer(`POST /organization/shares/${linkId}`, ({ body }) => {
      shares[linkId] = { ...body, updatedAt: `after ${server.calls.length}` };
      return { share: { linkId, ...shares[linkId] } };
    });
  }
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ deviceToken: "token-1" });
});

function answer(call: string, give: (call: ServerCall) => object) {
  server.answer(call, (asked) => (isOnline ? give(asked) : Promise.reject(new TypeError("Failed to fetch"))));
}

const loadPage = () => loadAnew<typeof import("./shares")>("school/link/shares.ts");
const sent = () => server.calls.filter(({ method }) => method === "POST").map(({ path }) => path.slice(-2));

test("before an answer of the server nothing is shared, and nothing is said about categories", async () => {
  const page = await loadPage();
  expect(page.serverScopeOf(page.getSharesState(), "l1")).toEqual({ aggregate: false, detail: false });
  await page.refreshShares();
  expect(page.serverScopeOf(page.getSharesState(), "unknown")).toEqual(ALL_OFF);
  expect(page.categoryOn({ ...ALL_ON, detail: false }, "notes")).toBe(false);
  isOnline = false;
  expect(await page.refreshShares()).toBe("offline");
  expect(page.getSharesState().server?.size).toBe(2);
});

test("a choice without a network waits, also through a reload, and the last one counts", async () => {
  let page = await loadPage();
  await page.refreshShares();
  isOnline = false;
  expect(await page.chooseShare("l1", ALL_OFF)).toEqual({ kind: "pending" });
  expect(await page.chooseShare("l1", ALL_ON)).toEqual({ kind: "pending" });
  page = await loadPage();
  expect(page.getSharesState().pending.get("l1")).toMatchObject(ALL_ON);
  await page.flushPendingShares();

  isOnline = true;
  await page.flushPendingShares();
  expect(shares.l1).toMatchObject(ALL_ON);
  expect(page.getSharesState().pending.size).toBe(0);
  expect(localStorage.getItem(KEY)).toBeNull();
  const calls = server.calls.length;
  await page.flushPendingShares();
  expect(server.calls).toHaveLength(calls);
});

test("what she has withdrawn on another device since stays off", async () => {
  shares.l1 = { ...ALL_ON, updatedAt: "first" };
  const page = await loadPage();
  await page.refreshShares();
  isOnline = false;
  const more = { ...ALL_ON, categories: { ...NOTHING, notes: true, meetings: true } };
  await page.chooseShare("l1", more);
  shares.l1 = { ...ALL_OFF, aggregate: true, updatedAt: "from the other device" };
  isOnline = true;
  await page.flushPendingShares();
  expect(shares.l1).toMatchObject({ ...ALL_OFF, aggregate: true });
});

test("a refused choice waits on and lets the next one pass, one for an ended link goes", async () => {
  const waiting = { ...ALL_ON, at: "2026-10-01T06:00:00.000Z" };
  localStorage.setItem(KEY, JSON.stringify({ l1: waiting, gone: waiting, l2: waiting, broken: 3 }));
  server.refuse("POST /organization/shares/l1", 429, { code: "rate_limited" });
  server.refuse("POST /organization/shares/gone", 404, { code: "link_not_found" });
  const page = await loadPage();
  await page.refreshShares();
  expect(sent()).toEqual(["l1", "ne", "l2"]);
  expect([...page.getSharesState().pending.keys()]).toEqual(["l1"]);
  expect(Object.keys(JSON.parse(localStorage.getItem(KEY) ?? ""))).toEqual(["l1"]);
});

test("a list asked for before a choice doesn't undo it on the screen", async () => {
  const page = await loadPage();
  let give = () => {};
  const asked = new Promise<void>((resolve) => {
    server.answer("GET /organization/shares", async () => {
      const list = Object.entries(shares).map(([linkId, share]) => ({ linkId, ...share }));
      resolve();
      await new Promise<void>((release) => {
        give = release;
      });
      answer("GET /organization/shares", () => ({ shares: [{ linkId: "l1", ...shares.l1 }] }));
      return { shares: list };
    });
  });
  const refreshed = page.refreshShares();
  await asked;
  expect(await page.chooseShare("l1", ALL_ON)).toMatchObject({ kind: "saved" });
  give();
  await refreshed;
  expect(page.serverScopeOf(page.getSharesState(), "l1")).toEqual(ALL_ON);
});
