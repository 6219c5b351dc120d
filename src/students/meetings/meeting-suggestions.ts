import { daysSince, localDayOf } from "@/roster/day-gaps";
import type {
  AttendanceStatus,
  ParentMeeting,
  PerformanceLevel,
  Student,
  StudentNote,
} from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { addDays, getTodayString, parseDateLocal, toDateString } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";

const WINDOW_DAYS = 30;
const RECENTLY_MET_DAYS = 14;
const START_OF_YEAR_DAYS = 45;
const MOST_SUGGESTIONS = 5;

interface Signal {
  studentId: string;
  /** A local day. */
  date: string;
}

/** What a classroom's records say about the need for meetings. */
export interface MeetingSignals {
  /** Active ones, by name. */
  students: Pick<Student, "id" | "firstName" | "lastName">[];
  /** Absences and delays. */
  attendance: (Signal & { status: AttendanceStatus })[];
  /** Negative points. */
  behavior: (Signal & { type: StudentNote["type"] })[];
  assessment: (Signal & { level: PerformanceLevel | undefined })[];
  /** The newest first. */
  meetings: Pick<ParentMeeting, "studentIds" | "date" | "followUpDate">[];
}

export interface MeetingSuggestion {
  id: string;
  priority: "high" | "low";
  studentId: string;
  studentName: string;
  reason: string;
}

export interface MeetingSuggestionResult {
  /** "sparse": there is nothing to judge by. */
  status: "empty-class" | "sparse" | "ready";
  suggestions: MeetingSuggestion[];
}

export async function loadMeetingSignals(classroomId: string): Promise<MeetingSignals> {
  const [students, attendance, notes, questions, exams, meetings] = await Promise.all([
    repositories.student.getByClassroomId(classroomId),
    repositories.attendance.getByClassroom(classroomId),
    repositories.studentNote.getByClassroom(classroomId),
    repositories.classroomQuestion.getByClassroomId(classroomId),
    repositories.exam.getByClassroom(classroomId),
    repositories.parentMeeting.getByClassroom(classroomId),
  ]);
  const results = await repositories.examResult.getByExams(exams.map(({ id }) => id));
  const examDates = new Map(exams.map(({ id, date }) => [id, date]));
  return {
    students: students.filter((student) => student.isActive),
    attendance: attendance.filter((row) => row.status !== "present"),
    // A note's date is a moment: the one of this morning would be later than "today" as text.
    behavior: notes
      .filter((note) => note.type === "negative")
      .map(({ studentId, type, date }) => ({ studentId, type, date: localDayOf(date) })),
    assessment: [
      ...questions.map(({ studentId, performanceLevel, date }) => ({
        studentId,
        level: performanceLevel,
        date,
      })),
      ...results.flatMap(({ studentId, level, examId }) => {
        const date = examDates.get(examId);
        return date ? [{ studentId, level, date }] : [];
      }),
    ],
    meetings,
  };
}

export async function buildMeetingSuggestions(classroomId: string): Promise<MeetingSuggestionResult> {
  return suggestMeetings(await loadMeetingSignals(classroomId), getTodayString());
}

export function suggestMeetings(signals: MeetingSignals, today: string): MeetingSuggestionResult {
  const { students, attendance, behavior, assessment, meetings } = signals;
  const records = [...attendance, ...behavior, ...assessment];
  if (students.length === 0) return { status: "empty-class", suggestions: [] };
  if (records.length + meetings.length === 0) return { status: "sparse", suggestions: [] };

  const suggestions = new Map<string, MeetingSuggestion>();
  function suggest(studentId: string, suggestion: Pick<MeetingSuggestion, "id" | "priority" | "reason">) {
    const student = students.find(({ id }) => id === studentId);
    if (!student || suggestions.has(studentId)) return;
    const studentName = fullNameOf(student);
    suggestions.set(studentId, { ...suggestion, studentId, studentName });
  }

  const recentlyMet = new Set(
    meetings
      .filter(({ date }) => {
        const days = daysSince(localDayOf(date), today);
        return days >= 0 && days <= RECENTLY_MET_DAYS;
      })
      .flatMap(({ studentIds }) => studentIds),
  );

  for (const { studentIds, followUpDate } of meetings) {
    if (!followUpDate || followUpDate >= today) continue;
    for (const studentId of studentIds) {
      const isSettled = meetings.some(
        (each) => each.date > followUpDate && each.studentIds.includes(studentId),
      );
      if (isSettled || recentlyMet.has(studentId)) continue;
      const id = `followup-${studentId}-${followUpDate}`;
      suggest(studentId, { id, priority: "high", reason: "پیگیری جلسه‌ی قبلی سررسیدش گذشته" });
    }
  }

  const windowStart = toDateString(addDays(parseDateLocal(today), -WINDOW_DAYS));
  const countInWindow = (of: readonly Signal[], studentId: string) =>
    of.filter((each) => each.studentId === studentId && windowStart <= each.date && each.date <= today)
      .length;
  const weak = assessment.filter(({ level }) => level === "needsEffort");
  for (const { id } of students) {
    if (recentlyMet.has(id)) continue;
    const parts = [
      { count: countInWindow(attendance, id), text: "بار غیبت یا تأخیر در ۳۰ روز اخیر" },
      { count: countInWindow(behavior, id), text: "امتیاز منفی رفتاری در ۳۰ روز اخیر" },
      { count: countInWindow(weak, id), text: "ارزیابی «نیاز به تلاش بیشتر» در ۳۰ روز اخیر" },
    ].filter(({ count }) => count >= 2);
    if (parts.length === 0) continue;
    const reason = parts.map(({ count, text }) => `${toPersianDigits(count)} ${text}`).join(" و ");
    suggest(id, { id: `pattern-${id}`, priority: "high", reason });
  }

  const earliest = records.map(({ date }) => date).sort()[0];
  if (meetings.length === 0 && earliest && daysSince(earliest, today) <= START_OF_YEAR_DAYS) {
    suggest(students[0]?.id ?? "", {
      id: "seasonal-intro",
      priority: "low",
      reason: "هنوز جلسه‌ای با اولیا ثبت نکرده‌ای و سال تحصیلی تازه شروع شده",
    });
  }

  const sorted = [...suggestions.values()].sort(
    (a, b) => Number(a.priority === "low") - Number(b.priority === "low"),
  );
  return { status: "ready", suggestions: sorted.slice(0, MOST_SUGGESTIONS) };
}
