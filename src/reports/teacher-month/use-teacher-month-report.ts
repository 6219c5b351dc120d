import { useLiveQuery } from "@/shell/use-live-query";
import { useToday } from "@/shell/use-today";
import type { Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { JalaliMonthKey } from "@/store/rules/jalali-months";
import { loadTeacherReport } from "./load-teacher-report";
import type { TeacherMonthReport } from "./teacher-month-report";

export interface MonthAndStudents {
  report: TeacherMonthReport;
  students: Pick<Student, "id" | "firstName" | "lastName">[];
}

/** The caller gets a `key` of classroom and month: no report may show under another month's name. */
export function useTeacherMonthReport(classroomId: string, month: JalaliMonthKey) {
  const { data, error, isLoading } = useLiveQuery(readMonth, [classroomId, month, useToday()], {
    errorMessage: "گزارش ساخته نشد؛ صفحه را دوباره باز کن.",
  });
  return { ...data, error, isLoading };
}

async function readMonth(
  classroomId: string,
  month: JalaliMonthKey,
  today: string,
): Promise<MonthAndStudents> {
  const [report, students] = await Promise.all([
    loadTeacherReport(classroomId, month, today),
    repositories.student.getByClassroomId(classroomId),
  ]);
  return { report, students: students.map(({ id, firstName, lastName }) => ({ id, firstName, lastName })) };
}
