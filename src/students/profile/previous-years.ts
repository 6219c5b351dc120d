import { type AttendanceSummary, attendanceService } from "@/roster/attendance-service";
import type { Classroom, PerformanceLevel, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { yearStartOf } from "@/store/rules/academic-years";
import { archivedAtOf } from "@/store/rules/classrooms";
import { personIdOf } from "@/store/rules/student-identity";

/** What another school year has recorded about the same person. */
export interface PreviousYearEntry {
  studentId: string;
  classroomId: string;
  classroomName: string;
  grade: number;
  academicYear: string;
  startYear?: number;
  archived: boolean;
  attendance: Pick<AttendanceSummary, "present" | "absent" | "late">;
  assessments: { total: number; byLevel: Record<PerformanceLevel, number> };
}

/** The latest school year first. */
export async function loadPreviousYears(studentId: string): Promise<PreviousYearEntry[]> {
  const student = await repositories.student.getById(studentId);
  if (!student) return [];
  const person = personIdOf(student);
  const others = (await repositories.student.getAll()).filter(
    (row) => row.id !== studentId && personIdOf(row) === person,
  );
  const entries: PreviousYearEntry[] = [];
  for (const row of others) {
    const classroom = await repositories.classroom.getById(row.classroomId);
    if (classroom) entries.push(await summarize(row, classroom));
  }
  return entries.sort((a, b) => (b.startYear ?? 0) - (a.startYear ?? 0));
}

async function summarize({ id }: Student, classroom: Classroom): Promise<PreviousYearEntry> {
  const [attendance, questions, results] = await Promise.all([
    repositories.attendance.getByStudentId(id),
    repositories.classroomQuestion.getByStudent(id),
    repositories.examResult.getByStudent(id),
  ]);
  const levels = [...questions.map((row) => row.performanceLevel), ...results.map((row) => row.level)];
  const count = (level: PerformanceLevel) => levels.filter((each) => each === level).length;
  const { present, absent, late } = attendanceService.getSummary(attendance);
  return {
    studentId: id,
    classroomId: classroom.id,
    classroomName: classroom.name,
    grade: classroom.grade,
    academicYear: classroom.academicYear,
    startYear: yearStartOf(classroom),
    archived: archivedAtOf(classroom) !== undefined,
    attendance: { present, absent, late },
    assessments: {
      total: levels.length,
      byLevel: {
        needsEffort: count("needsEffort"),
        acceptable: count("acceptable"),
        good: count("good"),
        veryGood: count("veryGood"),
      },
    },
  };
}
