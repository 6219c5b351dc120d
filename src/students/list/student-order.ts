import type { Student } from "@/store/core/records";
import { compareStudentsByName } from "@/store/rules/student-names";
import { compareText } from "@/store/rules/text-order";
import type { StudentAttendanceStat } from "./students-page-data";

/** What each row tells of a student beside the name: what the list is ordered by. */
export type StatMode = "none" | "absent" | "present" | "birthdate";

export const STUDENT_SORT_OPTIONS = [
  { value: "lastName", label: "نام خانوادگی", statMode: "none" },
  { value: "absentDesc", label: "تعداد غیبت (نزولی)", statMode: "absent" },
  { value: "absentAsc", label: "تعداد غیبت (صعودی)", statMode: "absent" },
  { value: "presentDesc", label: "روزهای حاضر (نزولی)", statMode: "present" },
  { value: "presentAsc", label: "روزهای حاضر (صعودی)", statMode: "present" },
  { value: "birthdateAsc", label: "تاریخ تولد (صعودی)", statMode: "birthdate" },
  { value: "birthdateAscReverse", label: "تاریخ تولد (نزولی)", statMode: "birthdate" },
] as const satisfies readonly { value: string; label: string; statMode: StatMode }[];

export type StudentSortKey = (typeof STUDENT_SORT_OPTIONS)[number]["value"];

export function statModeOf(key: StudentSortKey): StatMode {
  return STUDENT_SORT_OPTIONS.find(({ value }) => value === key)?.statMode ?? "none";
}

/** Students who are equal in what counts keep their order. Those without a birthdate always come last. */
export function sortStudents(
  students: readonly Student[],
  key: StudentSortKey,
  stats: ReadonlyMap<string, StudentAttendanceStat>,
): Student[] {
  const ordered = (by: (a: Student, b: Student) => number) => [...students].sort(by);
  const absent = ({ id }: Student) => stats.get(id)?.absentDays ?? 0;
  const present = ({ id }: Student) => stats.get(id)?.presentDays ?? 0;
  switch (key) {
    case "lastName":
      return ordered(compareStudentsByName);
    case "absentDesc":
      return ordered((a, b) => absent(b) - absent(a));
    case "absentAsc":
      return ordered((a, b) => absent(a) - absent(b));
    case "presentDesc":
      return ordered((a, b) => present(b) - present(a));
    case "presentAsc":
      return ordered((a, b) => present(a) - present(b));
    default: {
      const dated = students.filter((student) => student.birthdate);
      dated.sort((a, b) => compareText(a.birthdate ?? "", b.birthdate ?? ""));
      if (key === "birthdateAscReverse") dated.reverse();
      return [...dated, ...students.filter((student) => !student.birthdate)];
    }
  }
}
