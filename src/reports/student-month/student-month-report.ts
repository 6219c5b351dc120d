import { type BehaviorKind, type BehaviorNote, isBehavior, POINT_TEXTS } from "@/roster/behavior-service";
import { localDayOf } from "@/roster/day-gaps";
import { requireActiveClassroom } from "@/shell/classroom/active-classroom";
import type {
  Attendance,
  ClassroomQuestion,
  GradingScale,
  PerformanceLevel,
  Subject,
} from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { toJalali } from "@/store/rules/dates";
import { groupBy } from "@/store/rules/group-by";
import { type JalaliMonthKey, monthRange, shiftMonth } from "@/store/rules/jalali-months";
import { gradingScaleFor, scoreOf } from "@/store/rules/scores";
import { fullNameOf } from "@/store/rules/student-names";
import { compareText } from "@/store/rules/text-order";
import { levelMean } from "../mean-level";

export type LevelDistribution = Record<PerformanceLevel, number>;

/** The class questions of one subject. */
export interface OralRow {
  subjectId: string;
  subjectName: string;
  total: number;
  distribution: LevelDistribution;
  /** In the order of their days; only where marks are given out of 20. */
  scores?: number[];
}

interface ExamRow {
  examId: string;
  examTitle: string;
  date: string;
  level: PerformanceLevel;
  score?: number;
}

export interface BehaviorRow {
  date: string;
  type: BehaviorKind;
  title: string;
  /** What the teacher wrote herself. */
  reason?: string;
}

export interface AttendanceHalf {
  days: number;
  absences: number;
  lateCount: number;
}

interface Means {
  levelMean?: number;
  scoreMean?: number;
  scoreCount?: number;
}

export interface PreviousMonth {
  oral: ({ subjectId: string; subjectName: string; total: number } & Means)[];
  exams: { count: number } & Means;
  behavior: { positiveCount: number; negativeCount: number };
  attendance: { absences: number; lateCount: number; recordedDays: number };
}

/** What one student did in one month. `recordedDays`, `halves`, `reason` and `previous` are there for an analysis only. */
export interface StudentMonthReport {
  studentName: string;
  month: JalaliMonthKey;
  oralParticipation: OralRow[];
  exams: ExamRow[];
  behavior: { positiveCount: number; negativeCount: number; notes: BehaviorRow[] };
  attendance: {
    absences: number;
    lateCount: number;
    recordedDays?: number;
    halves?: { first: AttendanceHalf; second: AttendanceHalf };
  };
  teacherNotes: string[];
  previous?: PreviousMonth;
}

const UNKNOWN_SUBJECT_NAME = "نامشخص";
/** Stands for an exam without a title of its own. */
const UNTITLED_EXAM = "آزمون";
const LAST_DAY_OF_FIRST_HALF = 15;

export const monthlyReportService = {
  async generateReport(
    studentId: string,
    month: JalaliMonthKey,
    { analysis }: { analysis?: boolean } = {},
  ): Promise<StudentMonthReport> {
    const records = await readRecords(studentId);
    const own = recordsOf(records, month);
    const { behavior, attendance } = own;
    const report: StudentMonthReport = {
      studentName: fullNameOf(records.student),
      month,
      oralParticipation: own.questions.map(oralRowOf),
      exams: own.exams,
      behavior: { ...countBehavior(behavior), notes: behavior.map((note) => behaviorRowOf(note, analysis)) },
      attendance: countAttendance(attendance),
      teacherNotes: own.generalNotes.map(({ content }) => content).filter((content) => content?.trim()),
    };
    if (analysis !== true) return report;

    const isEarly = ({ date }: Attendance) => toJalali(localDayOf(date)).jd <= LAST_DAY_OF_FIRST_HALF;
    const previous = previousOf(recordsOf(records, shiftMonth(month, -1)));
    return {
      ...report,
      attendance: {
        ...report.attendance,
        recordedDays: attendance.length,
        halves: {
          first: halfOf(attendance.filter(isEarly)),
          second: halfOf(attendance.filter((row) => !isEarly(row))),
        },
      },
      ...(previous && { previous }),
    };
  },
};

type Records = Awaited<ReturnType<typeof readRecords>>;
type MonthRecords = ReturnType<typeof recordsOf>;

async function readRecords(studentId: string) {
  const student = await repositories.student.getById(studentId);
  if (!student) throw new TeacherError("دانش‌آموز یافت نشد");
  const classroom = await requireActiveClassroom();
  const [subjects, questions, notes, results, attendance, teacher] = await Promise.all([
    repositories.subject.getAll(),
    repositories.classroomQuestion.getByStudent(studentId),
    repositories.studentNote.getByStudentId(studentId),
    repositories.examResult.getByStudent(studentId),
    repositories.attendance.getByStudentId(studentId),
    repositories.teacher.getCurrent(),
  ]);
  const scale = gradingScaleFor(classroom, teacher);
  const firstResults = [...groupBy(results, ({ examId }) => examId).values()].map(([first]) => first);
  const exams = await Promise.all(
    firstResults.map(async (result): Promise<ExamRow[]> => {
      const exam = await repositories.exam.getById(result.examId);
      if (!exam) return [];
      const score = scoreIn(scale, result);
      return [
        {
          examId: exam.id,
          examTitle: exam.title?.trim() || UNTITLED_EXAM,
          date: exam.date,
          level: result.level ?? "acceptable",
          ...(score !== undefined && { score }),
        },
      ];
    }),
  );
  return { student, subjects, questions, notes, attendance, scale, exams: exams.flat() };
}

/** Those of one month, the oldest first. */
function recordsOf(records: Records, month: JalaliMonthKey) {
  const { start, end } = monthRange(month);
  const inMonth = <Row extends { date: string }>(rows: readonly Row[]): Row[] =>
    rows
      .map((row) => ({ row, day: localDayOf(row.date) }))
      .filter(({ day }) => start <= day && day <= end)
      .sort((a, b) => compareText(a.day, b.day) || compareText(a.row.date, b.row.date))
      .map(({ row }) => row);
  const names = new Map(records.subjects.map(({ id, name }: Subject) => [id, name]));
  const notes = inMonth(records.notes);
  return {
    questions: Array.from(
      groupBy(inMonth(records.questions), ({ subjectId }) => subjectId),
      ([subjectId, questions]) => ({
        subjectId,
        subjectName: names.get(subjectId) ?? UNKNOWN_SUBJECT_NAME,
        questions,
        scores: questions.flatMap((question) => scoreIn(records.scale, question) ?? []),
      }),
    ),
    exams: inMonth(records.exams),
    behavior: notes.filter(isBehavior),
    generalNotes: notes.filter((note) => note.type === "general"),
    attendance: inMonth(records.attendance),
  };
}

function scoreIn(scale: GradingScale, row: { score?: number }): number | undefined {
  return scale === "numeric20" ? scoreOf(row) : undefined;
}

function oralRowOf({
  subjectId,
  subjectName,
  questions,
  scores,
}: MonthRecords["questions"][number]): OralRow {
  return {
    subjectId,
    subjectName,
    total: questions.length,
    distribution: distributionOf(questions),
    ...(scores.length > 0 && { scores }),
  };
}

export function distributionOf(
  questions: readonly Pick<ClassroomQuestion, "performanceLevel">[],
): LevelDistribution {
  const distribution = { needsEffort: 0, acceptable: 0, good: 0, veryGood: 0 };
  for (const { performanceLevel } of questions) distribution[performanceLevel]++;
  return distribution;
}

function behaviorRowOf({ date, type, title, content }: BehaviorNote, analysis?: boolean): BehaviorRow {
  if (analysis !== true) return { date, type, title };
  const reason = content?.trim();
  const isWritten =
    reason && Object.values(POINT_TEXTS).every(({ withoutReason }) => reason !== withoutReason);
  return { date: localDayOf(date), type, title, ...(isWritten && { reason }) };
}

function countBehavior(notes: readonly BehaviorNote[]) {
  const positiveCount = notes.filter(({ type }) => type === "positive").length;
  return { positiveCount, negativeCount: notes.length - positiveCount };
}

function countAttendance(rows: readonly Attendance[]) {
  return {
    absences: rows.filter(({ status }) => status === "absent").length,
    lateCount: rows.filter(({ status }) => status === "late").length,
  };
}

function halfOf(rows: readonly Attendance[]): AttendanceHalf {
  return { days: rows.length, ...countAttendance(rows) };
}

/** Undefined where the month has nothing to compare with. */
function previousOf({ questions, exams, behavior, attendance }: MonthRecords): PreviousMonth | undefined {
  if (!questions.length && !exams.length && !behavior.length && !attendance.length) return undefined;
  return {
    oral: questions.map(({ subjectId, subjectName, questions, scores }) => ({
      subjectId,
      subjectName,
      total: questions.length,
      ...meansOf(
        questions.map(({ performanceLevel }) => performanceLevel),
        scores,
      ),
    })),
    exams: {
      count: exams.length,
      ...meansOf(
        exams.map(({ level }) => level),
        exams.flatMap(({ score }) => score ?? []),
      ),
    },
    behavior: countBehavior(behavior),
    attendance: { ...countAttendance(attendance), recordedDays: attendance.length },
  };
}

function meansOf(levels: readonly PerformanceLevel[], scores: readonly number[]): Means {
  const mean = levelMean(levels);
  return {
    ...(mean !== undefined && { levelMean: mean }),
    ...(scores.length > 0 && { scoreMean: meanOf(scores), scoreCount: scores.length }),
  };
}

export function meanOf(scores: readonly number[]): number {
  return scores.reduce((sum, score) => sum + score, 0) / scores.length;
}
