import { type AbsenceDetails, attendanceService } from "@/roster/attendance-service";
import { db } from "@/store/core/db";
import type { Attendance, AttendanceStatus } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

/** What the teacher said of one student. */
export interface AttendanceMark {
  status: AttendanceStatus;
  /** Only once she has answered for an absence. */
  details?: AbsenceDetails;
}

/** By student. */
export type Marks = ReadonlyMap<string, AttendanceMark>;

export type Day = Pick<Attendance, "classroomId" | "date">;

/**
 * Gives each of the students a row of the day, all in one step. Rows of another device or tab may have come since
 * the day was read: they stay as they are, except where this teacher marked the student.
 */
export function saveMarks(day: Day, studentIds: readonly string[], marks: Marks): Promise<Attendance[]> {
  return db.transaction("rw", db.attendance, async () => {
    const rows = await repositories.attendance.bulkSave(
      studentIds.map((studentId) => {
        const { status = "present", details } = marks.get(studentId) ?? {};
        return { ...day, studentId, status, ...details };
      }),
    );
    const saved: Attendance[] = [];
    for (const row of rows) {
      const mark = marks.get(row.studentId);
      saved.push(mark ? await applyMark(row, mark) : row);
    }
    return saved;
  });
}

/** Two who mark the same absence take no excuse and no reason from each other. */
export async function applyMark(row: Attendance, { status, details }: AttendanceMark): Promise<Attendance> {
  const marked = row.status === status ? row : await attendanceService.toggleStatus(row.id, status);
  return !details || isStoredIn(marked, { status, details })
    ? marked
    : attendanceService.updateAbsenceDetails(row.id, details);
}

export function isStoredIn(
  row: Pick<Attendance, "status" | "excused" | "description">,
  { status, details }: AttendanceMark,
): boolean {
  const isAnswered = !details || (details.excused === row.excused && details.description === row.description);
  return row.status === status && isAnswered;
}
