import { beforeEach, expect, test, vi } from "vitest";
import { notifyRoundSettled } from "@/shell/status/sync-status";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installSchool } from "@/testing/fake-school";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom } from "@/testing/seed";
import { writePending } from "./pending-accept";
import { schoolNotices } from "./school-notices";
import { schoolOffersStore } from "./school-offers";

freshDatabase();
let school: Awaited<ReturnType<typeof installSchool>>;
/** The store lives as long as the page: each test comes a day later. */
let day = 10;
beforeEach(async () => {
  localStorage.clear();
  day += 1;
  fixClock(`2026-10-${day}T08:00:00+03:30`);
  school = await installSchool();
});

const { refresh, get, subscribe } = schoolOffersStore;
const loads = () => school.server.calls.filter(({ path }) => path === "/organization/offers").length;

test("offers are asked for every five minutes, and a failure keeps the last ones", async () => {
  await Promise.all([refresh(), refresh()]);
  await refresh();
  expect(loads()).toBe(1);
  expect(get()).toMatchObject({ offers: [{ offerId: "offer" }], isLoaded: true, error: null });

  fixClock(`2026-10-${day}T08:05:00+03:30`);
  school.server.refuse("GET /organization/offers", 429, { code: "rate_limited" });
  await refresh();
  expect(get()).toMatchObject({ offers: [{}], isLoaded: true, error: "rate_limited" });
  school.server.refuse("GET /organization/offers", 404, { code: "not_found" });
  await refresh();
  expect(get()).toEqual({ offers: [], isLoaded: true, error: null });
});

test("the offers to a number come as soon as it is bound", async () => {
  await refresh();
  await repositories.appSettings.patch({ phone: "09121234567" });
  await refresh();
  await refresh();
  expect(loads()).toBe(2);
});

test("an accepted offer shows only where something is left to finish", async () => {
  school.offer.status = "accepted";
  await refresh();
  expect(get().offers).toEqual([]);
  writePending({ offerId: "offer", mode: "new", pairs: [] });
  await refresh(true);
  expect(get().offers).toHaveLength(1);
});

test("nothing is left to finish once the class has come from another device, also when that one is signed out", async () => {
  writePending({ offerId: "offer", mode: "new", pairs: [] });
  await seedClassroom({ schoolLink: { ...SCHOOL_LINK, assignmentId: "offer" } });
  school.server.answer("GET /organization/offers", () => ({ offers: [] }));
  await refresh(true);
  school.server.answer("GET /organization/offers", () => ({
    offers: [{ ...school.offer, status: "accepted" }],
  }));
  await refresh(true);
  expect(get().offers).toEqual([]);
});

test("an accepted offer goes at once, also while an older answer is still on its way", async () => {
  let answer = () => {};
  const late = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const before = structuredClone(school.offer);
  school.server.answer("GET /organization/offers", async () => {
    await late;
    return { offers: [before] };
  });
  const running = refresh();
  await expect.poll(loads).toBe(1);

  school.server.answer("GET /organization/offers", () => ({ offers: [{ ...before, status: "accepted" }] }));
  await refresh(true);
  expect(get()).toMatchObject({ offers: [], isLoaded: true });
  answer();
  await running;
  expect(get().offers).toEqual([]);
});

test("once a screen has followed the offers, every round of synchronisation brings news", async () => {
  subscribe(() => {})();
  subscribe(() => {})();
  notifyRoundSettled(true);
  await expect.poll(() => get().offers).toMatchObject([{ status: "pending" }]);
  expect(loads()).toBe(1);
});

test("the bell keeps thirty notices, the newest first", () => {
  const heard = vi.fn();
  const stop = schoolNotices.subscribe(heard);
  for (let number = 1; number <= 31; number++) schoolNotices.add(`خبر ${number}`, "");
  expect(schoolNotices.list().map(({ title }) => title)).toHaveLength(30);
  expect(schoolNotices.list()[0]).toMatchObject({ title: "خبر 31", read: false });
  schoolNotices.markAllRead();
  schoolNotices.markAllRead();
  expect([schoolNotices.unread(), heard.mock.calls.length]).toEqual([0, 32]);
  stop();
});

test("a notice joins those that another tab has added meanwhile, and the bell hears of them", async () => {
  const heard = vi.fn();
  const stop = schoolNotices.subscribe(heard);
  const otherTab = document.body.appendChild(document.createElement("iframe"));
  const added = JSON.stringify([{ id: "other", title: "دیگر" }]);
  otherTab.contentWindow?.localStorage.setItem("dorvik-m4b-school-notices", added);
  await expect.poll(() => heard.mock.calls.length).toBe(1);
  schoolNotices.add("تازه", "");
  expect(schoolNotices.list().map(({ title }) => title)).toEqual(["تازه", "دیگر"]);
  otherTab.remove();
  stop();
});
