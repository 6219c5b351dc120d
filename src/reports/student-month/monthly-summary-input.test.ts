import { expect, test } from "vitest";
import { buildMonthlySummaryInput } from "./monthly-summary-input";
import type { BehaviorRow, OralRow, PreviousMonth, StudentMonthReport } from "./student-month-report";

const PREVIOUS: PreviousMonth = {
  oral: [],
  exams: { count: 0 },
  behavior: { positiveCount: 0, negativeCount: 0 },
  attendance: { absences: 0, lateCount: 0, recordedDays: 0 },
};
const NOBODY = { needsEffort: 0, acceptable: 0, good: 0, veryGood: 0 };

const inputOf = (fields: Partial<StudentMonthReport>) =>
  buildMonthlySummaryInput({
    studentName: "پریسا نادری",
    month: "1405-08",
    oralParticipation: [],
    exams: [],
    behavior: { positiveCount: 0, negativeCount: 0, notes: [] },
    attendance: { absences: 0, lateCount: 0 },
    teacherNotes: ["محرمانه"],
    ...fields,
  });

const maths = { subjectId: "maths", subjectName: "ریاضی" };
const lineOf = (row: Omit<OralRow, "subjectId" | "subjectName">, previous?: object) =>
  inputOf({
    oralParticipation: [{ ...maths, ...row }],
    ...(previous && { previous: { ...PREVIOUS, oral: [{ ...maths, total: 2, ...previous }] } }),
  }).questionSummaries[0];

test.each([
  [
    "a rise by exactly one",
    15,
    "ریاضی: ۲ پرسش — میانگین ۱۶ از ۲۰، کمینه ۱۵؛ ۱ پرسش بی نمره؛ نسبت به ماه قبل بهتر شده (میانگین ۱۵ ← ۱۶)",
  ],
  ["a rise by less", 15.01, "تقریباً ثابت (میانگین ۱۵٫۰۱ ← ۱۶)"],
  ["a fall by one", 17, "افت کرده"],
])("scores: %s", (_, scoreMean, text) => {
  const distribution = { ...NOBODY, good: 3 };
  const line = lineOf({ total: 3, distribution, scores: [15, 17] }, { scoreMean, scoreCount: 2 });
  expect(line).toContain(text);
});

test.each([
  ["more than a third of a level up", { levelMean: 2.5 }, "بهتر شده (سطح میانگین «خوب» ← «خوب»)"],
  ["less", { levelMean: 2.7 }, "تقریباً ثابت"],
  ["asked once last month", { total: 1, levelMean: 2 }, "مقایسه با ماه قبل ممکن نیست (داده‌ی کم)"],
  ["no month before", undefined, "ریاضی: ۲ بار خوب؛ مقایسه با ماه قبل ممکن نیست (داده‌ی کم)"],
])("levels: %s", (_, previous, text) => {
  expect(lineOf({ total: 2, distribution: { ...NOBODY, good: 2 } }, previous)).toContain(text);
});

const note = (day: number, reason?: string, type: BehaviorRow["type"] = "positive"): BehaviorRow => ({
  date: `2026-11-${String(day).padStart(2, "0")}`,
  type,
  title: "امتیاز مثبت",
  ...(reason && { reason }),
});
const behaviorOf = (notes: BehaviorRow[]) =>
  inputOf({ behavior: { positiveCount: notes.length, negativeCount: 0, notes } });

test("of the reasons, the most frequent and then the latest stay", () => {
  const notes = ["الف", "ب", "پ", "ت", "ث", "ج", "پ", "پ"].map((reason, index) => note(index + 1, reason));
  const { behaviorHighlights, unexplainedBehavior } = behaviorOf([...notes, note(9)]);
  expect(behaviorHighlights).toEqual(["(مثبت) پ (۳ بار)", "(مثبت) ج", "(مثبت) ث", "(مثبت) ت", "(مثبت) ب"]);
  expect(unexplainedBehavior).toBe(1);
});

test.each([
  ["over 13 days", [1, 2, 8, 14], "هفته‌ی اول ۲ مثبت و ۰ منفی؛ هفته‌ی آخر ۲ مثبت و ۰ منفی"],
  ["over 12 days", [1, 2, 8, 13], undefined],
  ["of three notes", [1, 8, 20], undefined],
])("the trend of behaviour %s", (_, days, trend) => {
  expect(behaviorOf(days.map((day) => note(day))).behaviorTrend).toBe(trend);
});

test.each([
  [
    3,
    3,
    5,
    "نیمه‌ی اول ماه ۲ غیبت و ۰ تأخیر؛ نیمه‌ی دوم ۰ غیبت و ۰ تأخیر؛ ماه قبل ۱ غیبت و ۰ تأخیر در ۵ روز ثبت‌شده",
  ],
  [2, 10, 4, undefined],
])("attendance of %d and %d days after %d", (first, second, recordedDays, attendanceTrend) => {
  const input = inputOf({
    attendance: {
      absences: 2,
      lateCount: 0,
      recordedDays: first + second,
      halves: {
        first: { days: first, absences: 2, lateCount: 0 },
        second: { days: second, absences: 0, lateCount: 0 },
      },
    },
    previous: { ...PREVIOUS, attendance: { absences: 1, lateCount: 0, recordedDays } },
  });
  expect(input.attendanceTrend).toBe(attendanceTrend);
});

test("exams: all in one line, the latest three by name, and nothing of the teacher's own notes", () => {
  const exams = [4, 1, 2, 3].map((day) => ({
    examId: String(day),
    examTitle: `آزمون ${day}`,
    date: `2026-11-0${day}`,
    level: "good" as const,
    ...(day > 1 && { score: 14 + day }),
  }));
  const input = inputOf({
    exams,
    previous: { ...PREVIOUS, exams: { count: 2, levelMean: 3, scoreMean: 15, scoreCount: 2 } },
  });
  expect(input).toMatchObject({
    examOverview: "۴ آزمون — میانگین ۱۷ از ۲۰، کمینه ۱۶؛ بی نمره: ۱ خوب",
    examTrend: "نسبت به ماه قبل بهتر شده (میانگین ۱۵ ← ۱۷)",
    examSummaries: ["آزمون 2: ۱۶ از ۲۰", "آزمون 3: ۱۷ از ۲۰", "آزمون 4: ۱۸ از ۲۰"],
    dataPoints: 4,
  });
  expect(JSON.stringify(input)).not.toContain("محرمانه");
});
