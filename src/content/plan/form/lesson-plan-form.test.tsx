import { useLayoutEffect, useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { blankDraft, type LessonPlanDraft } from "@/content/model/lesson-plan-draft";
import { emptyMedia } from "@/content/model/media-refs";
import { render } from "@/testing/render";
import { LessonPlanForm } from "./lesson-plan-form";

const field = (name: string) => page.getByRole("textbox", { name, exact: true });
const select = (name: string) => page.getByRole("combobox", { name, exact: true });
const button = (name: string) => page.getByRole("button", { name, exact: true });
const text = (words: string) => page.getByText(words, { exact: true });

interface Owned {
  draft: LessonPlanDraft;
}

function Owner({ owned }: { owned: Owned }) {
  const [draft, setDraft] = useState(owned.draft);
  useLayoutEffect(() => {
    owned.draft = draft;
  });
  return <LessonPlanForm draft={draft} onPatch={(fields) => setDraft((old) => ({ ...old, ...fields }))} />;
}

/** Gives the draft as it is after the last change. */
function open(fields: Partial<LessonPlanDraft> = {}): Owned {
  const owned = { draft: { ...blankDraft(), topic: "جمع", ...fields } };
  render(<Owner owned={owned} />);
  return owned;
}

test.each([
  ["صفحه‌ی شروع", "pageStart", "۱۲", 12, 0, ""],
  ["صفحه‌ی پایان", "pageEnd", "١٣ و ۱۴", 13, 0, ""],
  ["شماره‌ی فصل", "chapterNumber", "4", 4, 0, "۰"],
  ["شماره‌ی فصل", "chapterNumber", "-۳", 0, 0, "۰"],
  ["زمان جلسه به دقیقه", "estimatedTime", "۳۰۰", 300, 45, "۴۵"],
] as const)(
  "%s is read in any digits, and the emptied field waits for the next",
  async (label, name, typed, value, empty, shown) => {
    const latest = open();
    await field(label).fill(typed);
    expect(latest.draft[name]).toBe(value);
    await field(label).fill("");
    expect(latest.draft[name]).toBe(empty);
    await expect.element(field(label)).toHaveValue("");
    await userEvent.tab();
    await expect.element(field(label)).toHaveValue(shown);
  },
);

test("steps are added, moved and timed against the session", async () => {
  const latest = open({ teachingSteps: [] });
  await expect.element(text("هیچ گامی ندارد")).toBeVisible();
  await button("افزودن گام تازه").click();
  await button("افزودن گام تازه").click();
  await expect.element(text("مجموع زمان گام‌ها: ۱۰ از ۴۵ دقیقه — ۳۵ دقیقه کم")).toBeVisible();
  await field("عنوان گام 2").fill("تمرین");
  await field("زمان گام 2 به دقیقه").fill("۴۰");
  await expect.element(text("مجموع زمان گام‌ها: ۴۵ از ۴۵ دقیقه ✓")).toBeVisible();
  await button("جابه‌جایی گام به بالا").last().click();
  expect(latest.draft.teachingSteps.map(({ title, duration }) => [title, duration])).toEqual([
    ["تمرین", 40],
    ["", 5],
  ]);
  await button("افزودن نکته به این گام").first().click();
  await field("متن نکته").fill("صبر کن");
  await select("نوع نکته").selectOptions("زمان انتظار");
  await button("حذف گام 2").click();
  expect(latest.draft.teachingSteps).toMatchObject([{ notes: [{ type: "pause", text: "صبر کن" }] }]);
});

test("a line that she breaks stays one line, and goes on where she broke it", async () => {
  const latest = open({ teachingSteps: [] });
  await button("افزودن گام تازه").click();
  const title = field("عنوان گام 1");
  await title.fill("حلتمرین");
  (title.element() as HTMLTextAreaElement).setSelectionRange(2, 2);
  await userEvent.keyboard("{Enter}یک ");
  expect(latest.draft.teachingSteps).toMatchObject([{ title: "حل یک تمرین" }]);
});

test("the answer is one of the options, and another kind of question begins anew", async () => {
  const latest = open({
    examSampleQuestions: [{ type: "short_answer", question: "۲+۲؟", answer: "۴", answerNote: "چهار" }],
  });
  await page.getByRole("button", { name: "سؤال‌های نمونه‌ی آزمون" }).click();
  await expect.element(text("۲ سؤال کم است (حداقل ۳)")).toBeVisible();
  await select("نوع سؤال 1").selectOptions("چهارگزینه‌ای");
  await expect.element(text("اول گزینه‌ها را بنویس.")).toBeVisible();
  for (const [place, option] of ["۳", "۴", "۵", "۶"].entries())
    await field(`گزینه‌ی ${place + 1}`).fill(option);
  await select("پاسخ درست").selectOptions("۴");
  expect(latest.draft.examSampleQuestions).toEqual([
    { type: "multiple_choice", question: "۲+۲؟", answer: "۴", options: ["۳", "۴", "۵", "۶"] },
  ]);
  await field("گزینه‌ی 2").fill("چهار");
  await expect.element(select("پاسخ درست")).toHaveValue("");
  await expect.element(text("سؤال ۱: پاسخ در میان گزینه‌ها نیست · ۲ سؤال کم است (حداقل ۳)")).toBeVisible();
});

test("lists, homework, the occasion and attachments are written whole", async () => {
  const latest = open({
    isCalendarBound: true,
    calendarNote: "شب یلدا",
    media: {
      ...emptyMedia(),
      worksheet: [
        { assetId: "a", caption: "الف" },
        { assetId: "b", caption: "" },
      ],
    },
  });
  await page.getByRole("checkbox", { name: "گره‌خورده به مناسبت یا بازه‌ی زمانی" }).click();
  expect(latest.draft).toMatchObject({ isCalendarBound: false, calendarNote: "" });

  await page.getByRole("button", { name: "اهداف و پیش‌نیاز" }).click();
  expect(button("حذف این ردیف").query()).toBeNull();
  await field("اهداف جلسه — ردیف 1").fill("جمع کند");
  await button("افزودن هدف").click();
  await field("اهداف جلسه — ردیف 2").fill("بشمارد");
  await button("حذف این ردیف").first().click();
  expect(latest.draft.sessionObjectives).toEqual(["بشمارد"]);

  await page.getByRole("button", { name: "پیشنهاد تکلیف" }).click();
  await field("تکلیف خلاقانه").fill("بساز");
  expect(latest.draft.homeworkSuggestions[2]).toEqual({ level: "creative", text: "بساز" });

  await page.getByRole("button", { name: "پیوست‌های رسانه‌ای" }).click();
  await expect.element(page.getByText(/^۲ پیوست\. در این نسخه/)).toBeVisible();
  await button("پایین").first().click();
  await button("حذف این پیوست").first().click();
  expect(latest.draft.media.worksheet).toEqual([{ assetId: "a", caption: "الف" }]);
});
