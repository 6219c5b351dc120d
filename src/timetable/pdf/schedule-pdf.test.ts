import { expect, test } from "vitest";
import type { WeekParity } from "@/store/core/records";
import type { ScheduleDayView } from "@/timetable/model/combined-week";
import { TEACHER_WEEK_DAYS } from "@/timetable/model/teacher-week";
import { generateSchedulePdf } from "./schedule-pdf";
import { buildSchedulePdfData, parityLabelFor } from "./schedule-pdf-data";
import { getPdfTemplate, PDF_TEMPLATES } from "./schedule-templates";

type Lesson = [day: number, order: number, subject: string, parity?: WeekParity];

function weekOf(
  lessons: readonly Lesson[],
  subjectIcon = "flask",
  subjectColor = "#123456",
): ScheduleDayView[] {
  return TEACHER_WEEK_DAYS.map(({ dayOfWeek, dayName }) => ({
    dayOfWeek,
    dayName,
    lessons: lessons
      .filter(([day]) => day === dayOfWeek)
      .map(([, lessonOrder, subject, weekParity]) => ({
        scheduleId: `${dayOfWeek}-${lessonOrder}-${weekParity}`,
        subjectId: subject,
        subjectName: subject,
        subjectColor,
        subjectIcon,
        lessonOrder,
        ...(weekParity && { weekParity }),
      })),
  }));
}

/** The printed page of a template in the document, where it can be read and measured. */
function print(days: readonly ScheduleDayView[], id = "classic", className = "پنجم الف"): HTMLElement {
  const template = getPdfTemplate(id) ?? expect.fail(`There is no template ${id}.`);
  const meta = {
    className,
    grade: 5,
    academicYear: "1405-1406",
    parityLabel: parityLabelFor(false),
    dateLabel: "",
  };
  document.body.innerHTML = template.render(buildSchedulePdfData(days), meta, template.palette);
  return document.body.firstElementChild as HTMLElement;
}

const cellsOf = (page: HTMLElement) =>
  [...page.querySelectorAll("td")].map((cell) => cell.textContent.replace(/\s+/g, " ").trim());

test("a slot whose weeks differ is one cell with both, the odd week first", () => {
  const data = buildSchedulePdfData(
    weekOf([
      [1, 1, "ریاضی"],
      [1, 2, "علوم", "odd"],
      [1, 2, "هنر", "even"],
      [2, 1, "قرآن", "even"],
      [2, 2, "فارسی", "odd"],
      [2, 2, "فارسی", "even"],
      [3, 3, "ورزش"],
    ]),
  );
  const names = data.rows.map((row) => row.cells.map((cell) => cell?.subjectName));
  expect(names.slice(0, 3)).toEqual([
    ["ریاضی", "علوم/هنر", undefined],
    ["—/قرآن", "فارسی", undefined],
    [undefined, undefined, "ورزش"],
  ]);
  expect(data).toMatchObject({ lessonNumbers: [1, 2, 3], filledCount: 5, hasParityDiffs: true });
  expect(data.rows[1]?.cells[0]).toMatchObject({ merged: true, subjectColor: "#123456" });
});

test.each(PDF_TEMPLATES.map(({ id }) => id))("the page %s says whose week it is and when", (id) => {
  const page = print(weekOf([[3, 3, "هدیه‌های آسمانی"]]), id);
  for (const text of [
    "برنامه‌ی هفتگی",
    "کلاس پنجم الف",
    "پایه ۵",
    "سال تحصیلی ۱۴۰۵-۱۴۰۶",
    "هر هفته",
    "۱ جلسه",
  ]) {
    expect(page.textContent).toContain(text);
  }
  expect([...page.querySelectorAll("th")].map((head) => head.textContent)).toEqual([
    "روز",
    "زنگ ۱",
    "زنگ ۲",
    "زنگ ۳",
  ]);
  expect(cellsOf(page)[11]).toContain("هدیه");
  expect(page.textContent).not.toContain("آسمانی");
  expect(page.textContent).not.toContain("«الف/ب»");
  expect(print(weekOf([[1, 1, "هنر", "odd"]]), id).textContent).toContain(
    "«الف/ب» یعنی هفته‌ی فرد / هفته‌ی زوج",
  );
});

test.each(PDF_TEMPLATES.map(({ id }) => id))(
  "nothing is cut off on the page %s, however long the names",
  async (id) => {
    await document.fonts.load("700 16px Vazirmatn");
    const slots = [1, 2, 3, 4, 5].flatMap((day) => [1, 2, 3, 4, 5, 6].map((order) => [day, order] as const));
    const lessons = slots.flatMap(([day, order]): Lesson[] => [
      [day, order, "آمادگی برای آزمون‌های نهایی خرداد", "odd"],
      [day, order, "تفکر و سواد رسانه‌ای", "even"],
    ]);
    const page = print(weekOf(lessons), id, "کلاس دهم ریاضی دبیرستان شهید بهشتی نوبت عصر");
    const paper = page.getBoundingClientRect();
    const footer = page.querySelector("footer")?.getBoundingClientRect();
    const table = page.querySelector("table")?.getBoundingClientRect();
    expect([paper.width, paper.height]).toEqual([1123, 794]);
    expect(table?.bottom).toBeLessThanOrEqual(footer?.top ?? 0);
    expect(footer?.bottom).toBeLessThanOrEqual(paper.bottom);
    for (const cell of page.querySelectorAll("td"))
      expect(cell.scrollWidth).toBeLessThanOrEqual(cell.clientWidth + 1);
  },
);

test.each(PDF_TEMPLATES.map(({ id }) => id))("words stay whole on the page %s", async (id) => {
  await document.fonts.load("700 16px Vazirmatn");
  const words = ["زیست‌شناسی", "زمین‌شناسی", "جامعه‌شناسی", "روان‌شناسی", "فیزیک", "حسابداری"];
  const page = print(weekOf(words.map((word, index) => [1, index + 1, word])), id);
  const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT);
  const lines = new Map<string, number>();
  while (texts.nextNode()) {
    const range = document.createRange();
    range.selectNodeContents(texts.currentNode);
    lines.set(range.toString().trim(), range.getClientRects().length);
  }
  expect(words.map((word) => [word, lines.get(word)])).toEqual(words.map((word) => [word, 1]));
});

test.each(PDF_TEMPLATES.map(({ id }) => id))("records put text on the page %s and nothing else", (id) => {
  const evil = `"><img src=x onerror="alert(1)">`;
  const template = getPdfTemplate(id) ?? expect.fail();
  const days = weekOf([[1, 1, evil]], `🧪${evil}`, `#fff;background:url(x)${evil}`);
  const html = template.render(
    buildSchedulePdfData(days.map((day) => ({ ...day, dayName: evil }))),
    { className: evil, grade: 5, academicYear: evil, parityLabel: evil, dateLabel: evil },
    template.palette,
  );
  const page = new DOMParser().parseFromString(html, "text/html");
  expect(page.querySelector("img")).toBeNull();
  expect(html).not.toContain("url(");
  expect(page.body.textContent).toContain(`کلاس ${evil}`);
});

test.each([
  ["flask", "🧪"],
  ["🦄 unicorn", "🦄 unicorn"],
  ["compass", ""],
])("the page for children shows the icon «%s» as «%s»", (icon, emoji) => {
  const page = print(weekOf([[1, 1, "علوم"]], icon), "kid");
  expect(cellsOf(page)[1]).toBe(`${emoji}علوم`);
});

test("the page for photocopiers needs no colour", () => {
  expect(print(weekOf([[1, 1, "علوم"]]), "minimal").outerHTML).not.toContain("#123456");
});

test("makes one named file, and says why where it can't", async () => {
  const classroom = { className: "", grade: null, academicYear: null };
  const today = () => new Date(2025, 8, 23);
  const file = await generateSchedulePdf({ ...classroom, days: weekOf([[1, 1, "علوم"]]) }, "kid", { today });
  expect(file).toMatchObject({ fileName: "dorvik-schedule-1404-07-01.pdf", templateName: "کودکانه" });
  expect(file.blob.type).toBe("application/pdf");

  const empty = { ...classroom, days: weekOf([]) };
  await expect(generateSchedulePdf(empty, "classic")).rejects.toThrow("اول برنامه‌ی هفتگی را تنظیم کن.");
  await expect(generateSchedulePdf(empty, "other")).rejects.toThrow("قالب انتخابی یافت نشد.");
});
