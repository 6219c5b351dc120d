import { expect, test, vi } from "vitest";
import {
  generateStudentCardPng,
  generateStudentCardsPdf,
  generateSubjectSheetPdf,
  generateSubjectSheetPng,
  reportCardFileName,
} from "./report-card-files";
import type { ReportCardHeader } from "./report-card-header";
import type { StudentReportCard } from "./student-cards";

const header: ReportCardHeader = {
  title: "کارنامه",
  className: "",
  grade: 5,
  periodLabel: "",
  scale: "descriptive4",
  dateLabel: "",
};
const card: StudentReportCard = {
  studentId: "a",
  studentName: "علی محمدی",
  rows: [],
  attendance: { days: 0, present: 0, late: 0, absent: 0, excused: 0 },
};
const today = () => new Date(2024, 10, 5);

test("nine cards are nine pages of A4, each as large as the other", async () => {
  const onProgress = vi.fn();
  const file = await generateStudentCardsPdf(Array(9).fill(card), header, "kid", { today, onProgress });
  expect(file).toMatchObject({ fileName: "dorvik-report-card-1403-08-15.pdf", pageCount: 9 });
  const text = await file.blob.text();
  expect(text.match(/MediaBox\[0 0 595.28 841.89\]/g)).toHaveLength(9);
  expect(text.match(/\/Width 1270\/Height 1796/g)).toHaveLength(9);
  expect(onProgress.mock.calls).toEqual(Array.from({ length: 9 }, (_, index) => [index + 1, 9]));
});

test("a card as a picture has the size of a page; a sheet's pages lie below each other", async () => {
  const sizeOf = async (base64: string) => {
    const picture = new Image();
    picture.src = `data:image/png;base64,${base64}`;
    await picture.decode();
    return [picture.naturalWidth, picture.naturalHeight];
  };
  const picture = await generateStudentCardPng(card, header, "formal", 7, { today });
  expect(picture.fileName).toBe("dorvik-report-card-1403-08-15-07.png");
  expect(await sizeOf(picture.base64)).toEqual([1270, 1796]);

  const row = { examScores: [], questionScores: [], attendance: { present: 0, late: 0, absent: 0 } };
  const rows = [1, 2].map((id) => ({ ...row, studentId: String(id), studentName: "" }));
  const sheet = { subjectId: "s", subjectName: "", rows, sessionCount: 0 };
  const measureRows = async () => ({ rowHeights: [900, 900], chromeHeight: 0 });
  const stacked = await generateSubjectSheetPng(sheet, header, "compact", { today, measureRows });
  expect(await sizeOf(stacked.base64)).toEqual([1270, 3593]);
  const short = await generateSubjectSheetPng(sheet, header, "compact", { today });
  expect(await sizeOf(short.base64)).toEqual([1270, 1796]);
  expect(stacked.fileName).toBe("dorvik-report-card-1403-08-15.png");
});

test("what can't be made is refused in words", async () => {
  const empty = { subjectId: "s", subjectName: "", rows: [], sessionCount: 0 };
  await expect(generateStudentCardsPdf([], header, "kid")).rejects.toThrow("دانش‌آموزی برای کارنامه نیست.");
  await expect(generateSubjectSheetPdf(empty, header, "kid")).rejects.toThrow("دانش‌آموزی برای کارنامه نیست.");
  await expect(generateStudentCardsPdf([card], header, "other")).rejects.toThrow("قالب انتخابی یافت نشد.");
  const measureRows = () => Promise.reject(new Error("out of memory"));
  const sheet = {
    ...empty,
    rows: [{ ...card, examScores: [], questionScores: [], attendance: { present: 0, late: 0, absent: 0 } }],
  };
  await expect(generateSubjectSheetPdf(sheet, header, "kid", { measureRows })).rejects.toThrow(
    "ساخت کارنامه ناموفق ماند؛ دوباره تلاش کن.",
  );
});

test("a hundred and more students keep their number in the name", () => {
  expect(reportCardFileName(today(), "png", 123)).toBe("dorvik-report-card-1403-08-15-123.png");
});
