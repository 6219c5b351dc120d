import type { ReactNode } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { emptyMedia } from "@/content/model/media-refs";
import type { LessonContent, MediaRef } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { catchDownloads, textOf } from "@/testing/downloads";
import { replaceProperty } from "@/testing/fake-browser";
import { installMediaHost } from "@/testing/fake-media-host";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { seedClassroom, seedSubjects } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { until } from "@/testing/until";
import { collectChapterExamMedia } from "./chapter-bank";
import { ContentBrowsePage } from "./content-browse-page";
import { QuestionBankRedirectPage } from "./question-bank-redirect-page";
import { shareWorksheetFile } from "./worksheet-file";
import { WorksheetsPage } from "./worksheets-page";

freshDatabase();

const [PERSIAN, MATHS, SCIENCE] = ["subj_g3_1", "subj_g3_2", "subj_g3_3"] as const;
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const heading = (name: string) => page.getByRole("heading", { name, exact: true });
const tab = (name: string) => page.getByRole("tab", { name, exact: true });
const text = (words: string) => page.getByText(words, { exact: true });

function open(node: ReactNode, path: string) {
  const { hook, searchHook, history } = memoryLocation({ path, record: true });
  render(
    <Router hook={hook} searchHook={searchHook}>
      {node}
    </Router>,
  );
  return history;
}

async function seedClass() {
  await seedClassroom({ grade: 3 });
  await seedSubjects(3);
}

const ref = (assetId: string, caption = assetId): MediaRef => ({ assetId, caption });
const QUESTION = { type: "short_answer", question: "۲ و ۲ چند می‌شود؟", answer: "۴" } as const;

test("the way to a chapter's questions and exams, and back", async () => {
  installMediaHost();
  await seedClass();
  await seedTopics(3, MATHS, [
    { topic: "جمع", chapterNumber: 3, examSampleQuestions: [QUESTION] },
    { topic: "مبحث تازه", chapterNumber: 3, examSampleQuestions: [{ ...QUESTION, question: "" }] },
    { topic: "الگو", chapterNumber: 1 },
  ]);
  open(<ContentBrowsePage />, "/content-bank/browse");
  await button("علوم").click();
  await expect.element(heading("برای «علوم» هنوز محتوایی در بانک ثبت نشده")).toBeVisible();
  await button("تغییر درس").click();
  await button("ریاضی").click();
  await expect.element(heading("فصل ریاضی را انتخاب کن")).toBeVisible();
  expect(
    page
      .getByRole("listitem")
      .elements()
      .map((row) => row.textContent),
  ).toEqual(["فصل ۱", "فصل ۳"]);
  await button("فصل ۳").click();
  await expect.element(text("۱. ۲ و ۲ چند می‌شود؟")).toBeVisible();
  expect(text("مبحث تازه").query()).toBeNull();

  await tab("بانک سوالات").click();
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(tab("آزمون مدادکاغذی")).toHaveFocus();
  await expect.element(heading("برای این فصل هنوز آزمون مدادکاغذی منتشر نشده")).toBeVisible();
  expect(heading("آزمون تعاملی").query()).toBeNull();
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(tab("بانک سوالات")).toHaveAttribute("aria-selected", "true");
  await button("تغییر فصل").click();
  await expect.element(button("فصل ۱")).toBeVisible();
});

test.each([
  [`subjectId=${MATHS}&chapter=3&tab=paper-exam`, "ریاضی — فصل ۳", "آزمون مدادکاغذی"],
  [`subjectId=${MATHS}&chapter=3&tab=other`, "ریاضی — فصل ۳", "بانک سوالات"],
  [`subjectId=${MATHS}`, "فصل ریاضی را انتخاب کن", undefined],
  ["subjectId=unknown&chapter=3", "ابتدا درس را انتخاب کن", undefined],
])("the address %s leads straight there", async (query, title, chosenTab) => {
  await seedClass();
  await seedTopics(3, MATHS, [{ topic: "جمع", chapterNumber: 3 }]);
  open(<ContentBrowsePage />, `/content-bank/browse?${query}`);
  await expect.element(heading(title)).toBeVisible();
  if (chosenTab) await expect.element(tab(chosenTab)).toHaveAttribute("aria-selected", "true");
});

test("the earlier address leads on without a way back to it", async () => {
  const history = open(<QuestionBankRedirectPage />, "/question-bank");
  await expect.poll(() => history).toEqual(["/content-bank"]);
});

test("a chapter's exam files come once, in the order of the plan, also from a reverted topic", async () => {
  const topics = await seedTopics(3, MATHS, [
    { topic: "دوم", planOrder: 2, media: { ...emptyMedia(), examFile: [ref("x", "بعدی"), ref("y")] } },
    { topic: "اول", planOrder: 1, media: { ...emptyMedia(), examFile: [ref(" "), ref("x", "پیشین")] } },
    { topic: "فصل دیگر", chapterNumber: 2, media: { ...emptyMedia(), examFile: [ref("z")] } },
  ]);
  const reverted = { ...topics[0], id: "reverted", media: null } as unknown as LessonContent;
  const { paperExamFiles } = collectChapterExamMedia([...topics, reverted], 1);
  expect(paperExamFiles).toEqual([ref("x", "پیشین"), ref("y")]);
});

test("worksheets of the library and of the plans stand by subject and chapter", async () => {
  const host = installMediaHost();
  host.publish("sheet", { type: "pdf" });
  host.answer("/lost.pdf", () => new Response("", { status: 404 }));
  await seedClass();
  const worksheet = { grade: 3, chapterNumber: 1, lessonContentId: "", fileUrl: "/lost.pdf" };
  await repositories.worksheet.create({ ...worksheet, subjectId: MATHS, title: "جمع با چینه" });
  await repositories.worksheet.create({ ...worksheet, subjectId: "subj_g4_1", title: "کلاس دیگر" });
  const media = { ...emptyMedia(), worksheet: [ref("sheet", "کاربرگ تقارن"), ref(" ")] };
  await seedTopics(3, MATHS, [{ topic: "تقارن", chapterNumber: 2, media }]);
  await seedTopics(3, SCIENCE, [{ topic: "آب", media }]);
  await seedTopics(3, PERSIAN, ["بی‌کاربرگ"]);
  open(<WorksheetsPage />, `/content-bank/worksheets?subject=${MATHS}&chapter=2`);
  await expect.element(text("۵ کاربرگ در ۲ درس")).toBeVisible();
  await expect.element(button(/^ریاضی/)).toHaveAttribute("aria-expanded", "true");
  await expect.element(text("جمع با چینه")).toBeVisible();
  await expect.element(button("کاربرگ تقارن")).toBeVisible();
  expect(text("پیوست طرح درس").query()).toBeNull();
  expect(document.documentElement.scrollWidth).toBeLessThanOrEqual(innerWidth);
  await button(/^علوم/).click();
  await expect.element(button(/^ریاضی/)).toHaveAttribute("aria-expanded", "false");

  await button(/^ریاضی/).click();
  await button("ارسال به گروه").click();
  await expect.element(text("خطا — دوباره تلاش کن")).toBeVisible();
});

test("the chapter that the address names stays in sight while the files above it arrive", async () => {
  installMediaHost().publish("sheet", { type: "pdf" });
  await seedClass();
  const worksheet = ["الف", "ب", "پ"].map((caption) => ref("sheet", caption.repeat(90)));
  const chapters = [1, 2, 3, 4, 5];
  await seedTopics(
    3,
    MATHS,
    chapters.map((chapterNumber) => ({
      topic: `${chapterNumber}`,
      chapterNumber,
      media: { ...emptyMedia(), worksheet },
    })),
  );
  open(<WorksheetsPage />, `/content-bank/worksheets?subject=${MATHS}&chapter=4`);
  await expect.poll(() => button("اشتراک‌گذاری").elements().length).toBe(15);
  await expect.element(heading("فصل ۴")).toBeInViewport();
});

test("without worksheets the page leads to where they come from", async () => {
  await seedClass();
  open(<WorksheetsPage />, "/content-bank/worksheets");
  await expect
    .element(page.getByRole("link", { name: "رفتن به کتابخانه‌ی محتوا" }))
    .toHaveAttribute("href", "/content-library");
});

const fileAt = (ending: string, type = "") => URL.createObjectURL(new Blob(["sheet"], { type })) + ending;

test.each([
  ["its address", "#a.jpeg", "", "برگه.jpeg"],
  ["its type", "#a.webpage", "application/pdf", "برگه.pdf"],
  ["neither", "", "", "برگه.png"],
])(
  "a worksheet's file is named by %s, and saved where no share sheet takes it",
  async (_, end, type, name) => {
    const downloads = catchDownloads();
    replaceProperty(navigator, "share", () => undefined);
    expect(await shareWorksheetFile({ title: "برگه", fileUrl: fileAt(end, type) })).toBe("saved");
    expect(downloads[0]?.name).toBe(name);
    expect(await textOf(downloads[0])).toBe("sheet");
  },
);

test("a closed share sheet says nothing, and the phone has one of its own", async () => {
  const worksheet = { title: "برگه", fileUrl: fileAt("", "image/png") };
  replaceProperty(navigator, "canShare", () => () => true);
  replaceProperty(navigator, "share", () => () => Promise.reject(new DOMException("closed", "AbortError")));
  expect(await shareWorksheetFile(worksheet)).toBe("cancelled");
  const phone = installPhone();
  expect(await shareWorksheetFile(worksheet)).toBe("shared");
  await until(() => expect(phone.readText("cache/exports/برگه.png")).toBe("sheet"));
});
