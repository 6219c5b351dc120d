import { expect, test } from "vitest";
import { createBaseEntity } from "@/store/core/ids";
import type {
  Attendance,
  ClassroomQuestion,
  Exam,
  ExamResult,
  StudentNote,
  Subject,
} from "@/store/core/records";
import { relativeDayLabel } from "./relative-day-label";
import { buildTimelineEvents, type TimelineRecords } from "./timeline-events";

const MATHS: Subject = {
  ...createBaseEntity(),
  id: "maths",
  name: "ریاضی",
  grade: 4,
  sortOrder: 1,
  color: "#2563eb",
  icon: "calculator",
  isDefault: true,
};

const note = (fields: Partial<StudentNote>): StudentNote => ({
  ...createBaseEntity(),
  studentId: "student",
  title: "امتیاز مثبت",
  content: "امتیاز مثبت ثبت شد",
  type: "positive",
  date: "2026-11-09T06:30:00.000Z",
  ...fields,
});
const absence = (fields: Partial<Attendance>): Attendance => ({
  ...createBaseEntity(),
  classroomId: "class",
  studentId: "student",
  date: "2026-11-09",
  status: "absent",
  ...fields,
});
const question = (fields: Partial<ClassroomQuestion>): ClassroomQuestion => ({
  ...createBaseEntity(),
  classroomId: "class",
  studentId: "student",
  subjectId: "maths",
  date: "2026-11-09",
  performanceLevel: "good",
  ...fields,
});
const exam = (fields: Partial<Exam>): Exam => ({
  ...createBaseEntity(),
  id: "exam",
  classroomId: "class",
  subjectId: "maths",
  date: "2026-11-09",
  ...fields,
});
const result = (fields: Partial<ExamResult> = {}): ExamResult => ({
  ...createBaseEntity(),
  examId: "exam",
  studentId: "student",
  level: "veryGood",
  ...fields,
});

function build(records: Partial<TimelineRecords>) {
  return buildTimelineEvents({
    notes: [],
    attendance: [],
    questions: [],
    examResults: [],
    exams: [],
    meetings: [],
    subjectMap: new Map([["maths", MATHS]]),
    scale: "descriptive4",
    expectationDetailsByResultId: new Map(),
    ...records,
  });
}

test.each<[string, Partial<TimelineRecords>, object]>([
  [
    "a point without a reason",
    { notes: [note({})] },
    { source: "behavior", title: "مثبت", detail: undefined },
  ],
  [
    "a point with a reason",
    { notes: [note({ type: "negative", content: "تأخیر" })] },
    { title: "منفی", detail: "تأخیر", tone: "negative" },
  ],
  [
    "a general note that happens to use a point's words",
    { notes: [note({ type: "general", title: " " })] },
    { source: "note", title: "یادداشت", detail: "امتیاز مثبت ثبت شد", tone: "neutral" },
  ],
  ["an absence without an answer", { attendance: [absence({})] }, { title: "غایب", tone: "negative" }],
  ["an unexcused absence", { attendance: [absence({ excused: false })] }, { title: "غایب (غیرموجه)" }],
  [
    "a late arrival that kept an old answer",
    { attendance: [absence({ status: "late", excused: true })] },
    { title: "تأخیر", tone: "warning" },
  ],
  [
    "a question of a subject that is gone",
    { questions: [question({ subjectId: "gone" })] },
    { title: "پرسش کلاسی", assessmentView: expect.objectContaining({ levelLabel: "خوب" }) },
  ],
  [
    "a question marked out of 20",
    { questions: [question({ performanceLevel: "veryGood", score: 17.5 })], scale: "numeric20" },
    { tone: "positive", assessmentView: expect.objectContaining({ levelLabel: "۱۷٫۵" }) },
  ],
  [
    "a score that the scale does not show",
    { questions: [question({ performanceLevel: "veryGood", score: 17.5 })] },
    { assessmentView: expect.objectContaining({ levelLabel: "خیلی خوب" }) },
  ],
  [
    "an exam with a title",
    { exams: [exam({ title: " فصل دوم " })], examResults: [result()] },
    {
      title: "ریاضی — فصل دوم",
      assessmentView: expect.objectContaining({ heading: "ریاضی", subheading: "فصل دوم" }),
    },
  ],
  ["an exam without one", { exams: [exam({})], examResults: [result()] }, { title: "آزمون ریاضی" }],
  [
    "an exam that has only a title",
    { exams: [exam({ subjectId: "gone", title: "پایانی" })], examResults: [result()] },
    {
      title: "پایانی",
      assessmentView: expect.objectContaining({ heading: "پایانی", subheading: undefined }),
    },
  ],
  [
    "an exam that has neither",
    { exams: [exam({ subjectId: "gone", title: " " })], examResults: [result()] },
    { title: "آزمون" },
  ],
  [
    "a meeting with only a follow-up",
    {
      meetings: [
        {
          ...createBaseEntity(),
          classroomId: "class",
          studentIds: ["student"],
          date: "2026-11-09",
          topic: " ",
          outcome: "",
          followUp: "تماس با پدر",
        },
      ],
    },
    { title: "جلسه با اولیا", detail: "پیگیری: تماس با پدر" },
  ],
])("%s", (_, records, event) => {
  expect(build(records)).toEqual([expect.objectContaining(event)]);
});

test("present days and results without their exam tell nothing", () => {
  expect(build({ attendance: [absence({ status: "present" })], examResults: [result()] })).toEqual([]);
});

test("the newest stands first; on one day a note stands above an absence, and a later entry above an earlier one", () => {
  const events = build({
    notes: [note({ id: "note", date: "2026-11-08T06:30:00.000Z" })],
    attendance: [absence({ id: "absence", date: "2026-11-08" })],
    questions: [
      question({ id: "first", createdAt: "2026-11-09T05:00:00.000Z" }),
      question({ id: "second", createdAt: "2026-11-09T06:00:00.000Z" }),
    ],
  });
  expect(events.map(({ id }) => id)).toEqual([
    "assessment:second",
    "assessment:first",
    "behavior:note",
    "attendance:absence",
  ]);
});

test.each([
  ["a day to come", "2026-11-10", "امروز"],
  ["yesterday", "2026-11-08", "دیروز"],
  ["six days ago", "2026-11-03", "۶ روز پیش"],
  ["a week ago", "2026-11-02", "۱۱ آبان"],
  ["half past midnight, which is still yesterday in Greenwich", "2026-11-08T21:00:00.000Z", "امروز"],
  ["the same a week and a day ago", "2026-11-01T21:00:00.000Z", "۱۱ آبان"],
])("%s", (_, date, label) => {
  expect(relativeDayLabel(date, "2026-11-09")).toBe(label);
});
