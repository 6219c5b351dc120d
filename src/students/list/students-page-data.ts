import { daysSince, formatGapLabel } from "@/roster/day-gaps";
import { getLastAssessedMap } from "@/roster/last-assessment";
import { studentService } from "@/roster/student-service";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Attendance, ParentMessage, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { byNewestDate } from "@/store/rules/text-order";

const LOAD_ERROR = "خطا در بارگذاری دانش‌آموزان";
const ASSESSMENT_GAP_DAYS = 21;
const CONTACT_GAP_DAYS = 45;

export interface StudentAttendanceStat {
  studentId: string;
  presentDays: number;
  absentDays: number;
  lateDays: number;
  /** The newest first. */
  absences: Attendance[];
}

/** Something about a student is overdue. */
export interface StudentHint {
  /** Null for a student who was never assessed. */
  daysSinceAssessed: number | null;
  /** Null where the parents never got a message. */
  daysSinceParentContact: number | null;
  needsAssessment: boolean;
  needsContact: boolean;
}

export interface StudentsPageData {
  /** In the order of names. */
  students: Student[];
  /** Only of students for whom something is overdue. */
  contextMap: Map<string, StudentHint>;
}

type AttendanceStats = Map<string, StudentAttendanceStat>;

const NOTHING: StudentsPageData = { students: [], contextMap: new Map() };
export const NO_STATS: AttendanceStats = new Map();

/** Rows are told apart by their versions: an open page follows a new number and an absence that was excused. */
export const studentsPageStore = createLiveQueryStore({
  fetch: loadStudentsPage,
  fallback: NOTHING,
  fingerprint: ({ students, contextMap }) =>
    JSON.stringify([students.map(({ id, version }) => [id, version]), [...contextMap]]),
  errorMessage: LOAD_ERROR,
});

/** By itself, for it reads a whole year: the names must not wait for it. */
export const attendanceStatsStore = createLiveQueryStore({
  fetch: loadAttendanceStats,
  fallback: NO_STATS,
  fingerprint: (stats) =>
    JSON.stringify(
      Array.from(stats.values(), ({ absences, ...days }) => [
        days,
        absences.map(({ id, version }) => [id, version]),
      ]),
    ),
  errorMessage: LOAD_ERROR,
});

export async function loadStudentsPage(): Promise<StudentsPageData> {
  const classroomId = await getActiveClassroomId();
  if (!classroomId) return NOTHING;
  const [students, lastAssessed, messages] = await Promise.all([
    studentService.getStudents(classroomId),
    getLastAssessedMap(classroomId),
    repositories.parentMessage.getByClassroom(classroomId),
  ]);
  return { students, contextMap: buildHints(students, lastAssessed, messages) };
}

async function loadAttendanceStats(): Promise<AttendanceStats> {
  const classroomId = await getActiveClassroomId();
  if (!classroomId) return NO_STATS;
  return buildAttendanceStats(classroomId, await studentService.getStudents(classroomId));
}

/** One entry for each of the students, also for those without a row. */
export async function buildAttendanceStats(
  classroomId: string,
  students: readonly Pick<Student, "id">[],
): Promise<AttendanceStats> {
  const stats = new Map(
    students.map(({ id }): [string, StudentAttendanceStat] => [
      id,
      { studentId: id, presentDays: 0, absentDays: 0, lateDays: 0, absences: [] },
    ]),
  );
  for (const row of await repositories.attendance.getByClassroom(classroomId)) {
    const stat = stats.get(row.studentId);
    if (!stat) continue;
    if (row.status === "present") stat.presentDays++;
    else if (row.status === "absent") {
      stat.absentDays++;
      stat.absences.push(row);
    } else stat.lateDays++;
  }
  for (const { absences } of stats.values()) absences.sort(byNewestDate);
  return stats;
}

/** Where nobody has been assessed yet, nobody is behind. */
function buildHints(
  students: readonly Student[],
  lastAssessed: ReadonlyMap<string, string>,
  messages: readonly ParentMessage[],
): Map<string, StudentHint> {
  const today = getTodayString();
  const lastContact = new Map<string, string>();
  for (const { studentId, date } of messages) {
    if (date > (lastContact.get(studentId) ?? "")) lastContact.set(studentId, date);
  }
  const gapOf = (days: ReadonlyMap<string, string>, id: string) => {
    const day = days.get(id);
    return day === undefined ? null : daysSince(day, today);
  };

  const hints = new Map<string, StudentHint>();
  for (const { id } of students) {
    const daysSinceAssessed = gapOf(lastAssessed, id);
    const daysSinceParentContact = gapOf(lastContact, id);
    const needsAssessment =
      daysSinceAssessed === null ? lastAssessed.size > 0 : daysSinceAssessed >= ASSESSMENT_GAP_DAYS;
    const needsContact = daysSinceParentContact !== null && daysSinceParentContact >= CONTACT_GAP_DAYS;
    if (needsAssessment || needsContact) {
      hints.set(id, { daysSinceAssessed, daysSinceParentContact, needsAssessment, needsContact });
    }
  }
  return hints;
}

/** The most urgent thing that is overdue. */
export function studentHintLabel(hint: StudentHint | undefined): string | undefined {
  if (hint?.needsAssessment) {
    const gap = formatGapLabel(hint.daysSinceAssessed);
    return hint.daysSinceAssessed === null ? gap : `${gap} بدون ارزیابی`;
  }
  const gap = hint?.needsContact && formatGapLabel(hint.daysSinceParentContact);
  return gap ? `${gap} بدون پیام به والدین` : undefined;
}
