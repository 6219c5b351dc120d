import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { blankDraft } from "@/content/model/lesson-plan-draft";
import { lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { slotArbiter } from "@/shell/slots/slot-arbiter";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { setPageVisible } from "@/testing/fake-browser";
import { installServer } from "@/testing/fake-server";
import { publishedTopic, publishPlans } from "@/testing/publish-plans";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { ContentLibraryPage } from "./content-library-page";
import { contentSyncService } from "./content-sync-service";
import { ContentUpdateBanner } from "./content-update-banner";
import { refreshContentUpdates, useContentUpdates } from "./content-updates";
import { fileSizeText } from "./file-size-text";

freshDatabase();
beforeEach(() => localStorage.clear());

const button = (name: string | RegExp) => page.getByRole("button", { name });
const titles = async () => (await repositories.lessonContent.getByGrade(3)).map(({ topic }) => topic);
const edit = (id: string) =>
  lessonPlanEditService.saveDraft(id, { ...blankDraft(), topic: `${id} من`, section: Number(id) });

/** Each section has one topic, named after its number and, from the second version on, its version. */
async function publish(versions: Record<number, number>) {
  const server = installServer();
  const sections = Object.entries(versions).map(([number, version]) => {
    const topic = version > 1 ? `${number} تازه‌ی ${version}` : number;
    const section = Number(number);
    return { section, version, topics: [publishedTopic(topic, { id: number, section, planOrder: section })] };
  });
  await publishPlans(server, sections);
  return server;
}

async function install(...sections: readonly number[]) {
  for (const section of sections) await contentSyncService.downloadPackage(3, section);
}

test("the banner brings all sections, and stops where the teacher has to decide", async () => {
  await seedClassroom({ grade: 3 });
  await publish({ 1: 1, 2: 1, 3: 1 });
  await install(1, 2, 3);
  await edit("2");
  const server = await publish({ 1: 2, 2: 2, 3: 2, 4: 1 });
  await refreshContentUpdates();
  render(<ContentUpdateBanner />);

  await expect.element(page.getByText("نسخه‌ی تازه‌ی طرح درس‌ها منتشر شده — بخش مهر و آبان")).toBeVisible();
  await button("مشاهده‌ی همه‌ی ۴ بخش").click();
  await expect.element(page.getByText("بخش تازه: «دی»")).toBeVisible();

  await button("به‌روزرسانی طرح درس‌ها").click();
  await button(/^همه آپدیت بشن/).click();
  await expect.poll(titles).toEqual(["1 تازه‌ی 2", "2 تازه‌ی 2", "3 تازه‌ی 2", "4"]);
  await expect.poll(() => slotArbiter.getState().banner).toBeUndefined();
  expect(server.bodiesOf("POST /content/download-url").map(({ section }) => section)).toEqual([1, 2, 3, 4]);
});

test("news that comes while she looks at the page pushes nothing away: it waits until she comes back", async () => {
  await seedClassroom({ grade: 3 });
  await publish({ 1: 1 });
  render(<ContentUpdateBanner />);
  await expect.poll(() => useContentUpdates.getState().newSections).toEqual([1]);
  await expect.element(button("به‌روزرسانی طرح درس‌ها")).not.toBeInTheDocument();
  setPageVisible(false);
  setPageVisible(true);
  await expect.element(button("به‌روزرسانی طرح درس‌ها")).toBeVisible();
});

test("a section that can't be had holds back no other and stays announced", async () => {
  await seedClassroom({ grade: 3 });
  const server = await publish({ 1: 1, 2: 1 });
  const { packages } = (await contentSyncService.getManifest(3)) ?? {};
  const offered = [{ ...packages?.[0], section: 5 }, ...(packages ?? [])];
  server.answer("GET /content/manifest", () => ({ packages: offered }));
  await refreshContentUpdates();
  render(<ContentUpdateBanner />);
  await button("به‌روزرسانی طرح درس‌ها").click();
  await expect
    .element(page.getByText("به‌روزرسانی ناموفق بود — بعداً از کتابخانه‌ی محتوا تلاش کن"))
    .toBeVisible();
  await expect.element(page.getByText("طرح درس‌های بخش بهمن آماده‌ی دانلود است")).toBeVisible();
  expect(await titles()).toEqual(["1", "2"]);
});

test("the library installs a section, updates it and keeps her edits", async () => {
  await seedClassroom({ grade: 3 });
  await publish({ 1: 1 });
  const { rerender } = render(<ContentLibraryPage />);
  await expect.element(page.getByText("۱ مبحث · ۵۰۰ کیلوبایت")).toBeVisible();
  await button("دانلود طرح درس‌ها").click();
  await expect.element(page.getByText("نصب شده")).toBeVisible();
  await edit("1");

  const server = await publish({ 1: 2 });
  rerender(null);
  rerender(<ContentLibraryPage />);
  const { checksum } = (await contentSyncService.getManifest(3))?.index ?? {};
  server.answer("POST /content/download-url", () => ({
    url: `files/${checksum}`,
    checksum: "0",
    version: 2,
  }));
  await button("به‌روزرسانی").click();
  await button(/^ویرایش‌های من بمونه/).click();
  await expect.element(page.getByText("فایل ناقص دریافت شد — دوباره تلاش کن")).toBeVisible();

  // This month's plan for it is no longer published.
  await seedTopics(3, "subj_g3_2", ["2"]);
  await publish({ 1: 2, 2: 1 });
  await button("بررسی دوباره").click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  await button("به‌روزرسانی").click();
  await button(/^ویرایش‌های من بمونه/).click();
  await expect
    .element(page.getByText("طرح درس‌های این بخش نصب شد — ویرایش‌های تو دست‌نخورده ماند"))
    .toBeVisible();
  await expect.poll(titles).toEqual(["1 من", "2"]);
});

test("the library says when there is no server, nothing published, and nothing for the grade", async () => {
  await seedClassroom({ grade: 3 });
  const server = await publish({});
  const { rerender } = render(<ContentLibraryPage />);
  await expect.element(page.getByText("هنوز بخشی برای این پایه منتشر نشده است")).toBeVisible();
  server.refuse("GET /content/manifest", 500, { code: "internal" });
  await button("بررسی دوباره").click();
  await expect.element(page.getByText(/^اتصال به سرور برقرار نشد/)).toBeVisible();

  rerender(null);
  server.calls.length = 0;
  await db.classrooms.clear();
  await seedClassroom({ grade: 8 });
  rerender(<ContentLibraryPage />);
  await expect.element(page.getByText("برای این پایه هنوز محتوایی نیست")).toBeVisible();
  expect(server.calls).toEqual([]);
});

test("file sizes", () => {
  expect(fileSizeText(1.5 * 1024 * 1024)).toBe("۱٫۵ مگابایت");
  expect(fileSizeText(500 * 1024)).toBe("۵۰۰ کیلوبایت");
});
