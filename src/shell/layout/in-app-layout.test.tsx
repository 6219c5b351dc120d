import { useEffect, useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import {
  adoptActiveClassroom,
  getActiveClassroomId,
  switchActiveClassroom,
} from "@/shell/classroom/active-classroom";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { useLiveStore } from "@/shell/use-live-store";
import { db } from "@/store/core/db";
import { createLiveQueryStore, HOME_STORE_KEEP_ALIVE_MS } from "@/store/core/live-query-store";
import { refreshArchiveLock } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { setOnline } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { InAppLayout } from "./in-app-layout";

freshDatabase();
afterEach(() => {
  vi.useRealTimers();
  patchSyncStatus({
    phase: "off",
    reason: null,
    queued: 0,
    lost: 0,
    clockSkewMs: null,
    classroomNotice: null,
  });
});

const ARCHIVED = "2026-09-01T00:00:00.000Z";
const text = (part: string | RegExp) => page.getByText(part);
const button = (name: string | RegExp) => page.getByRole("button", { name });
const sheet = (name: string) => page.getByRole("dialog", { name });

function open(path: string, content = <p>صفحه</p>) {
  const { hook, searchHook, navigate, history } = memoryLocation({ path, record: true });
  render(
    <Router hook={hook} searchHook={searchHook}>
      <InAppLayout>{content}</InAppLayout>
    </Router>,
  );
  return { navigate, history };
}

test("a teacher who has not finished the first run is led there, and the way back leads elsewhere", async () => {
  const { history } = open("/home");
  await expect.poll(() => history).toEqual(["/onboarding"]);
});

test("another page begins at its top, another query stays where it is", async () => {
  await seedClassroom();
  const { navigate } = open("/student?id=1", <p style={{ height: 3000 }}>صفحه</p>);
  const first = await text("صفحه").findElement();
  scrollTo(0, 500);
  navigate("/student?id=2");
  await expect.poll(() => scrollY).toBe(500);
  expect(first.isConnected).toBe(true);
  navigate("/students");
  await expect.poll(() => scrollY).toBe(0);
  expect(first.isConnected).toBe(false);
});

test("each change of the connection is told for three seconds, whatever page comes meanwhile", async () => {
  await seedClassroom();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { navigate } = open("/home");
  const [offline, online] = [text(/^اینترنت قطع شد/), text("اتصال برقرار شد")];
  await expect.element(offline).not.toBeInTheDocument();
  setOnline(false);
  await expect.element(offline).toBeVisible();
  vi.advanceTimersByTime(2000);
  setOnline(true);
  await expect.element(online).toBeVisible();
  vi.advanceTimersByTime(2999);
  navigate("/students");
  await expect.element(online).toBeVisible();
  vi.advanceTimersByTime(1);
  await expect.element(online).not.toBeVisible();
});

/** Keeps its data for a quick return, as the home page does. */
const shared = createLiveQueryStore({
  fetch: async () => (await db.classrooms.get((await getActiveClassroomId()) ?? ""))?.name,
  fallback: "…",
  fingerprint: (name) => name,
  keepAliveMs: HOME_STORE_KEEP_ALIVE_MS,
});

const firstLooks: string[] = [];

function Screen() {
  const { data } = useLiveStore(shared);
  const [firstLook] = useState(data);
  useEffect(() => void firstLooks.push(firstLook), [firstLook]);
  return <p>{data}</p>;
}

test("with another classroom the page starts anew and never sees the data of the one before", async () => {
  await seedClassroom({ name: "امید" });
  const next = await seedClassroom({ name: "بهار", isActive: false });
  open("/home", <Screen />);
  await expect.element(text("امید")).toBeVisible();
  const navigation = page.getByRole("navigation").element();
  await switchActiveClassroom(next.id);
  await expect.element(text("بهار")).toBeVisible();
  expect(firstLooks).toEqual(["…", "…"]);
  expect(navigation.isConnected).toBe(true);
});

test("an archived classroom is marked, and one tap leads back to the current one", async () => {
  const current = await seedClassroom({ name: "امید" });
  await seedClassroom({ name: "قدیم", yearStart: 1404, archivedAt: ARCHIVED });
  open("/home");
  await expect.element(text("«قدیم» (۱۴۰۴-۱۴۰۵) بایگانی است؛ فقط می‌بینی و چیزی ثبت نمی‌شود.")).toBeVisible();
  await button("برو به «امید»").click();
  await expect.element(text(/بایگانی است/)).not.toBeInTheDocument();
  expect(await getActiveClassroomId()).toBe(current.id);
});

function UnsavedForm() {
  usePendingWork(true, "form", "تکلیف ثبت‌نشده");
  return <p>فرم</p>;
}

test("a refused change is explained, and the way out asks before it abandons unsaved work", async () => {
  const current = await seedClassroom({ name: "امید" });
  const old = await seedClassroom({ archivedAt: ARCHIVED });
  const [student] = await seedStudents(old, 1);
  await refreshArchiveLock(db);
  open("/home", <UnsavedForm />);
  await expect.element(text("فرم")).toBeVisible();
  const refused = () =>
    expect(repositories.student.update({ id: student?.id ?? "", firstName: "آوا" })).rejects.toThrow();

  await refused();
  await sheet("کلاس سال‌های قبل").getByRole("button", { name: "باشه" }).click();
  await expect.element(sheet("کلاس سال‌های قبل")).not.toBeInTheDocument();
  await refused();
  await sheet("کلاس سال‌های قبل").getByRole("button", { name: "برو به «امید»" }).click();
  await expect.element(sheet("کار ناتمام")).toHaveTextContent("تکلیف ثبت‌نشده هنوز ثبت نشده است.");
  expect(await getActiveClassroomId()).toBe(old.id);
  await button("تعویض کن").click();
  await expect.poll(getActiveClassroomId).toBe(current.id);
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});

test.each([
  ["/home", "اگر مدرسه کلاست را می‌فرستد"],
  ["/content-bank/browse", "بانک محتوا بر اساس پایه‌ی کلاس فعال"],
  ["/ai-hub/", "ابزارهای هوش مصنوعی"],
])("without any classroom %s says what is missing", async (path, reason) => {
  await repositories.appSettings.ensureSettings({ onboardingCompleted: true });
  open(path);
  await expect.element(text("هنوز کلاسی نداری")).toBeVisible();
  await expect.element(text(reason)).toBeVisible();
  await expect.element(text("صفحه")).not.toBeInTheDocument();
});

test("the first classroom takes the place of the invitation to make one", async () => {
  await repositories.appSettings.ensureSettings({ onboardingCompleted: true });
  const { navigate, history } = open("/home");
  await button("ساختن کلاس").click();
  expect(history.at(-1)).toBe("/onboarding/classroom");
  expect(useOnboardingStore.getState().mode).toBe("add-classroom");
  navigate("/settings/");
  await expect.element(text("صفحه")).toBeVisible();
  navigate("/home");
  await expect.element(text("صفحه")).not.toBeInTheDocument();
  const { id } = await seedClassroom({ isActive: false });
  await adoptActiveClassroom(id);
  await expect.element(text("صفحه")).toBeVisible();
});

test("lost changes are told for six seconds each time, and hide what else there is to tell", async () => {
  await seedClassroom();
  const { id } = await repositories.appSettings.ensureSettings();
  const stored = async () => (await db.appSettings.get(id))?.syncLostCount;
  const lose = async (lost: number) => {
    await db.appSettings.update(id, { syncLostCount: lost });
    patchSyncStatus({ lost });
  };
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  open("/home");
  await lose(2);
  await expect.element(text("۲ تغییر تو با تغییر دستگاه دیگر جایگزین شد")).toBeVisible();
  vi.advanceTimersByTime(5000);
  await button("بستن").click();
  await expect.poll(stored).toBe(0);

  await lose(3);
  patchSyncStatus({ classroomNotice: "کلاس فعال عوض شد" });
  await expect.element(text("۳ تغییر تو")).toBeVisible();
  await expect.element(text("کلاس فعال عوض شد")).not.toBeInTheDocument();
  vi.advanceTimersByTime(5999);
  expect(await stored()).toBe(3);
  vi.advanceTimersByTime(1);
  await expect.poll(stored).toBe(0);
  await expect.element(text("۳ تغییر تو")).not.toBeInTheDocument();
  await expect.element(text("کلاس فعال عوض شد")).not.toBeInTheDocument();
});

test("a wrong clock and a refused sign-in stand above the page", async () => {
  await seedClassroom();
  open("/home");
  patchSyncStatus({ clockSkewMs: 360_000, phase: "stopped", reason: "unauthorized", queued: 4 });
  await expect.element(text(/^ساعت گوشی‌ات حدود ۶ دقیقه عقب است/)).toBeVisible();
  await expect.element(page.getByRole("alert")).toHaveTextContent("۴ تغییر ارسال‌نشده داری");
  await expect.element(button("ورود دوباره")).toBeVisible();
  patchSyncStatus({ clockSkewMs: 300_000, phase: "idle", reason: null });
  await expect.element(text(/^ساعت گوشی‌ات/)).not.toBeInTheDocument();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});
