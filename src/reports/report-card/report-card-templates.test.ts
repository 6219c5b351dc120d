import { expect, test } from "vitest";
import type { ReportCardHeader } from "./report-card-header";
import { getReportCardTemplate, REPORT_CARD_TEMPLATES, type SheetPage } from "./report-card-templates";
import { paginateSubjectSheet } from "./sheet-pages";
import type { StudentReportCard, SubjectCardRow } from "./student-cards";
import type { SheetRow, SubjectSheet } from "./subject-sheet";

const LONG = "مدیریت خانواده و سبک زندگی";
const EVIL = `"><img src=x onerror="alert(1)">`;

const header: ReportCardHeader = {
  title: "کارنامه",
  schoolName: "دبستان شهید بهشتی نوبت عصر",
  className: "پنجم 2",
  grade: 5,
  academicYear: "1405-1406",
  periodLabel: "مهر ۱۴۰۵",
  teacherName: "مریم حسینی‌نژاد",
  scale: "numeric20",
  dateLabel: "شنبه ۱۸ مهر ۱۴۰۵",
};

const subject = (fields: Partial<SubjectCardRow> = {}): SubjectCardRow => ({
  subjectId: "s",
  name: LONG,
  count: 3,
  average: 14.25,
  level: "good",
  ...fields,
});
const card = (rows: SubjectCardRow[]): StudentReportCard => ({
  studentId: "a",
  studentName: "سیده فاطمه‌زهرا پورمحمد گلستانی",
  rows,
  attendance: { days: 20, present: 16, late: 1, absent: 3, excused: 1 },
});

const student = (index: number): SheetRow => ({
  studentId: String(index),
  studentName: `سیده فاطمه‌زهرا پورمحمد گلستانی ${index}`,
  examScores: [12.25, 18],
  questionScores: [],
  average: 15.13,
  attendance: { present: 0, late: 0, absent: 0 },
});
const sheetOf = (count: number): SubjectSheet => ({
  subjectId: "s",
  subjectName: "علوم تجربی",
  rows: Array.from({ length: count }, (_, index) => student(index)),
  classAverage: 15.13,
  sessionCount: 12,
});

/** The printed page in the document, where it can be read and measured. */
function print(html: string): HTMLElement {
  document.body.innerHTML = html;
  return document.body.querySelector("[data-rc-page]") ?? expect.unreachable();
}

const wordsOf = (element: Element | null | undefined) =>
  element?.textContent.replace(/\s+/g, " ").trim() ?? "";

const IDS = REPORT_CARD_TEMPLATES.map(({ id }) => id);

function expectWhole(page: HTMLElement) {
  const { width, height, bottom } = page.getBoundingClientRect();
  expect([width, height]).toEqual([794, 1123]);
  expect(page.scrollHeight).toBeLessThanOrEqual(1123);
  expect(page.querySelector("footer")?.getBoundingClientRect().bottom).toBeLessThanOrEqual(bottom);
  for (const cell of page.querySelectorAll("td"))
    expect(cell.scrollWidth).toBeLessThanOrEqual(cell.clientWidth + 1);
}

test.each(IDS)("ten subjects with long names fit on a page of %s", async (id) => {
  await document.fonts.load("700 16px Vazirmatn");
  const rows = Array.from({ length: 10 }, () => subject({ level: "needsEffort", average: 9.75 }));
  const page = print(getReportCardTemplate(id).renderPrimary(card(rows), header));
  expectWhole(page);
  for (const text of [
    "کلاس پنجم ۲، پایه ۵، سال تحصیلی ۱۴۰۵-۱۴۰۶، مهر ۱۴۰۵",
    "۹٫۷۵",
    "نیاز به تلاش بیشتر",
    "۳ (۱ موجه)",
    "مریم حسینی‌نژاد",
  ])
    expect(wordsOf(page)).toContain(text);
});

test.each([
  ["formal", "۱ علوم ۱۴٫۲۵ (خوب) ۳", "۲ هنر — —"],
  ["kid", "علوم ۳ ثبت ۱۴٫۲۵، خوب", "هنر بی ثبت —"],
  ["compact", "۱ علوم ۱۴٫۲۵ خوب ۳", "۲ هنر — — —"],
])("the lines of %s say «%s» and «%s»", (id, marked, empty) => {
  const rows = [
    subject({ name: "علوم" }),
    subject({ name: "هنر", count: 0, average: undefined, level: undefined }),
  ];
  const html = getReportCardTemplate(id).renderPrimary(card(rows), header).replaceAll("</td>", " </td>");
  const words = wordsOf(print(html));
  expect(words).toContain(marked);
  expect(words).toContain(empty);
});

test.each(IDS)("a sheet is cut into pages of %s between its lines, and every line is there", async (id) => {
  const template = getReportCardTemplate(id);
  const sheet = sheetOf(70);
  const pages = await paginateSubjectSheet(sheet, header, template);
  expect(pages.flatMap(({ rowIndexes }) => rowIndexes)).toEqual([...sheet.rows.keys()]);
  expect(pages.length).toBeGreaterThan(1);
  for (const sheetPage of pages) {
    const page = print(template.renderSecondary(sheetPage, header));
    expectWhole(page);
    expect(wordsOf(page.querySelector("[data-rc-row] td"))).toBe(
      (Number(sheetPage.rowIndexes[0]) + 1).toLocaleString("fa-IR"),
    );
    expect(wordsOf(page).includes("میانگین کلاس: ۱۵٫۱۳")).toBe(sheetPage.isLast);
    expect(wordsOf(page)).toContain("صفحه‌ی");
  }
});

test("a line higher than a page gets one of its own, and the first page is never empty", async () => {
  const measureRows = async () => ({ rowHeights: [2000, 300, 300, 2000, 10], chromeHeight: 500 });
  const pages = await paginateSubjectSheet(sheetOf(5), header, getReportCardTemplate("formal"), {
    measureRows,
  });
  expect(pages.map(({ rowIndexes }) => rowIndexes)).toEqual([[0], [1, 2], [3], [4]]);
});

test.each(IDS)("records put text on a page of %s and nothing else", (id) => {
  const evilHeader = {
    ...header,
    title: EVIL,
    schoolName: EVIL,
    className: EVIL,
    teacherName: EVIL,
    dateLabel: EVIL,
  };
  const evilCard = { ...card([subject({ name: EVIL })]), studentName: EVIL };
  const sheet = { ...sheetOf(1), subjectName: EVIL, rows: [{ ...student(0), studentName: EVIL }] };
  const page: SheetPage = { sheet, rowIndexes: [0], page: 1, pageCount: 1, isLast: true };
  const template = getReportCardTemplate(id);
  for (const html of [
    template.renderPrimary(evilCard, evilHeader),
    template.renderSecondary(page, evilHeader),
  ]) {
    const parsed = new DOMParser().parseFromString(html, "text/html");
    expect(parsed.querySelector("img")).toBeNull();
    expect(parsed.body.textContent).toContain(EVIL);
  }
});
