import type { Attendance, AttendanceStatus, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { byNewestDate } from "@/store/rules/text-order";

/** A student's attendance of one day on screen. */
export interface AttendanceRowState {
  student: Student;
  status: AttendanceStatus;
  /** Whether the absence was excused; undefined while undecided. */
  excused?: boolean;
  description?: string;
  /** The stored row, once there is one. */
  existingAttendanceId?: string;
}

export type AbsenceDetails = Pick<AttendanceRowState, "excused" | "description">;

export interface AttendanceSummary {
  total: number;
  present: number;
  absent: number;
  late: number;
}

/** The order in which taps lead from one status to the next. */
const STATUS_ORDER: readonly AttendanceStatus[] = ["present", "absent", "late"];

export const attendanceService = {
  getTodayDate: getTodayString,

  hasSessionForToday(classroomId: string): Promise<boolean> {
    return repositories.attendance.hasAttendanceForDate(classroomId, getTodayString());
  },

  getTodaySession(classroomId: string): Promise<Attendance[]> {
    return repositories.attendance.getByDate(classroomId, getTodayString());
  },

  saveSession(states: readonly AttendanceRowState[], classroomId: string): Promise<Attendance[]> {
    const date = getTodayString();
    return repositories.attendance.bulkSave(
      states.map(({ student, status, excused, description }) => ({
        classroomId,
        studentId: student.id,
        date,
        status,
        excused,
        description,
      })),
    );
  },

  toggleStatus(id: string, status: AttendanceStatus): Promise<Attendance> {
    return repositories.attendance.updateStatus(id, status);
  },

  /** A value that is left out is removed from the row. */
  updateAbsenceDetails(id: string, { excused, description }: AbsenceDetails): Promise<Attendance> {
    return repositories.attendance.updateAbsenceFields(id, { excused, description });
  },

  deleteDaySession(classroomId: string, date: string): Promise<number> {
    return repositories.attendance.deleteByDate(classroomId, date);
  },

  getNextStatus(status: AttendanceStatus): AttendanceStatus {
    return STATUS_ORDER[STATUS_ORDER.indexOf(status) + 1] ?? "present";
  },

  getAttendanceHistory(classroomId: string): Promise<Attendance[]> {
    return repositories.attendance.getByClassroom(classroomId);
  },

  /** The newest day first. */
  groupByDate(rows: readonly Attendance[]): { date: string; summary: AttendanceSummary }[] {
    const days = new Map<string, Attendance[]>();
    for (const row of rows) {
      // An old file may hold rows of no day.
      if (!row.date) continue;
      const day = days.get(row.date);
      if (day) day.push(row);
      else days.set(row.date, [row]);
    }
    return Array.from(days, ([date, day]) => ({ date, summary: this.getSummary(day) })).sort(byNewestDate);
  },

  getStudentAttendance(studentId: string): Promise<Attendance[]> {
    return repositories.attendance.getByStudentId(studentId);
  },

  getSummary(rows: readonly Pick<Attendance, "status">[]): AttendanceSummary {
    const count = (status: AttendanceStatus) => rows.filter((row) => row.status === status).length;
    return {
      total: rows.length,
      present: count("present"),
      absent: count("absent"),
      late: count("late"),
    };
  },
};
