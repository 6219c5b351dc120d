import type { ExpectationDetail } from "@/assessment/expectation-details";
import { POINT_TEXTS } from "@/roster/behavior-service";
import { findLevel, getPerformanceLabel } from "@/shell/controls/performance-levels";
import type {
  Attendance,
  ClassroomQuestion,
  Exam,
  ExamResult,
  GradingScale,
  ParentMeeting,
  StudentNote,
  Subject,
} from "@/store/core/records";
import { compareText } from "@/store/rules/text-order";
import { absenceExcusedLabel } from "@/students/attendance/excused-choice-buttons";
import { forPrincipalOf } from "@/students/notes/note-school-tag";
import { shownScore } from "./shown-score";

type TimelineSource = "behavior" | "note" | "attendance" | "assessment" | "meeting";
export type TimelineFilter = "all" | TimelineSource;
export type TimelineTone = "positive" | "negative" | "warning" | "neutral";

export const TIMELINE_FILTERS: readonly { value: TimelineFilter; label: string }[] = [
  { value: "all", label: "همه" },
  { value: "behavior", label: "رفتار" },
  { value: "note", label: "یادداشت" },
  { value: "attendance", label: "حضور" },
  { value: "assessment", label: "ارزیابی" },
  { value: "meeting", label: "جلسه" },
];

export interface AssessmentRef {
  kind: "question" | "examResult";
  id: string;
}

export interface AssessmentView {
  heading: string;
  /** The title of an exam that is headed by its subject. */
  subheading?: string;
  levelLabel: string;
  levelClassName?: string;
  details?: readonly ExpectationDetail[];
}

export interface TimelineEvent {
  /** The source, ":" and the id of the stored row. */
  id: string;
  source: TimelineSource;
  /** A day or, for notes and points, a moment. */
  date: string;
  createdAt: string;
  title: string;
  detail?: string;
  tone: TimelineTone;
  forPrincipal?: true;
  assessmentRef?: AssessmentRef;
  assessmentView?: AssessmentView;
}

export interface TimelineRecords {
  notes: readonly StudentNote[];
  attendance: readonly Attendance[];
  questions: readonly ClassroomQuestion[];
  examResults: readonly ExamResult[];
  exams: readonly Exam[];
  meetings: readonly ParentMeeting[];
  subjectMap: ReadonlyMap<string, Subject>;
  scale: GradingScale;
  expectationDetailsByResultId: ReadonlyMap<string, readonly ExpectationDetail[]>;
}

/** All that was recorded about one student as one list, the newest first. */
export function buildTimelineEvents(records: TimelineRecords): TimelineEvent[] {
  const { subjectMap, scale, expectationDetailsByResultId } = records;
  const exams = new Map(records.exams.map((exam) => [exam.id, exam]));
  const subjectNameOf = (row: { subjectId: string }) => subjectMap.get(row.subjectId)?.name;
  return [
    ...records.notes.map(noteEvent),
    ...records.attendance.filter(({ status }) => status !== "present").map(attendanceEvent),
    ...records.questions.map((question) => questionEvent(question, subjectNameOf(question), scale)),
    ...records.examResults.flatMap((result) => {
      const exam = exams.get(result.examId);
      if (!exam) return [];
      const details = expectationDetailsByResultId.get(result.id);
      return [examEvent(result, exam, subjectNameOf(exam), scale, details)];
    }),
    ...records.meetings.map(meetingEvent),
  ].sort(
    (a, b) => compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt) || compareText(b.id, a.id),
  );
}

function noteEvent(note: StudentNote): TimelineEvent {
  const { id, type, date, createdAt, content } = note;
  // A newer version of the application may know other kinds of notes.
  if (type === "positive" || type === "negative") {
    const hasReason =
      content !== "" && !Object.values(POINT_TEXTS).some((text) => text.withoutReason === content);
    return {
      id: `behavior:${id}`,
      source: "behavior",
      date,
      createdAt,
      title: type === "positive" ? "مثبت" : "منفی",
      detail: hasReason ? content : undefined,
      tone: type,
    };
  }
  return {
    id: `note:${id}`,
    source: "note",
    date,
    createdAt,
    title: note.title?.trim() ? note.title : "یادداشت",
    detail: content,
    tone: "neutral",
    ...(forPrincipalOf(note) && { forPrincipal: true }),
  };
}

function attendanceEvent(row: Attendance): TimelineEvent {
  const { id, date, createdAt, status, excused } = row;
  const isAbsent = status === "absent";
  const answer = isAbsent && excused !== undefined ? ` (${absenceExcusedLabel(excused)})` : "";
  return {
    id: `attendance:${id}`,
    source: "attendance",
    date,
    createdAt,
    title: isAbsent ? `غایب${answer}` : "تأخیر",
    detail: row.description?.trim() || undefined,
    tone: isAbsent ? "negative" : "warning",
  };
}

function questionEvent(
  question: ClassroomQuestion,
  subjectName: string | undefined,
  scale: GradingScale,
): TimelineEvent {
  const { id, date, createdAt, performanceLevel } = question;
  const title = questionTitle(subjectName);
  return {
    id: `assessment:${id}`,
    source: "assessment",
    date,
    createdAt,
    title,
    detail: question.note?.trim() || undefined,
    tone: toneOfLevel(performanceLevel),
    assessmentRef: { kind: "question", id },
    assessmentView: { heading: title, ...levelView(performanceLevel, question, scale) },
  };
}

export function questionTitle(subjectName: string | undefined): string {
  return subjectName ? `پرسش ${subjectName}` : "پرسش کلاسی";
}

function examEvent(
  result: ExamResult,
  exam: Exam,
  subjectName: string | undefined,
  scale: GradingScale,
  details: readonly ExpectationDetail[] | undefined,
): TimelineEvent {
  const examTitle = exam.title?.trim();
  const heading = subjectName || examTitle || "آزمون";
  const subheading = subjectName ? examTitle || undefined : undefined;
  const titleWithSubject = subheading ? `${subjectName} — ${subheading}` : `آزمون ${subjectName}`;
  return {
    id: `assessment:${result.id}`,
    source: "assessment",
    date: exam.date,
    createdAt: exam.createdAt,
    title: subjectName ? titleWithSubject : heading,
    tone: toneOfLevel(result.level),
    assessmentRef: { kind: "examResult", id: result.id },
    assessmentView: { heading, subheading, ...levelView(result.level, result, scale), details },
  };
}

function levelView(level: string, row: { score?: number }, scale: GradingScale) {
  const option = findLevel(level);
  return {
    levelLabel: shownScore(row, scale) ?? option?.shortLabel ?? getPerformanceLabel(level),
    levelClassName: option?.badgeClass,
  };
}

function toneOfLevel(level: string): TimelineTone {
  if (level === "veryGood") return "positive";
  if (level === "needsEffort") return "negative";
  return level === "acceptable" ? "warning" : "neutral";
}

function meetingEvent({ id, date, createdAt, topic, followUp }: ParentMeeting): TimelineEvent {
  const parts = [topic?.trim() && `موضوع: ${topic.trim()}`, followUp?.trim() && `پیگیری: ${followUp.trim()}`];
  return {
    id: `meeting:${id}`,
    source: "meeting",
    date,
    createdAt,
    title: "جلسه با اولیا",
    detail: parts.filter(Boolean).join(" · ") || undefined,
    tone: "neutral",
  };
}
