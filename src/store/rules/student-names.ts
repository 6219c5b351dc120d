import type { Student } from "@/store/core/records";
import { compareText } from "./text-order";

type Named = Partial<Pick<Student, "id" | "firstName" | "lastName">>;

const byName = new Intl.Collator("fa", { sensitivity: "base", numeric: true });

/** Rows from elsewhere may lack a name, or hold null: it reads as empty. */
export function fullNameOf({ firstName, lastName }: Pick<Student, "firstName" | "lastName">): string {
  return `${firstName ?? ""} ${lastName ?? ""}`.trim();
}

/** Last name, first name, then id, so that two namesakes keep their places. */
export function compareStudentsByName(a: Named, b: Named): number {
  return (
    byName.compare(sortable(a.lastName), sortable(b.lastName)) ||
    byName.compare(sortable(a.firstName), sortable(b.firstName)) ||
    compareText(a.id ?? "", b.id ?? "")
  );
}

export function sortStudentsByName<T extends Named>(students: readonly T[]): T[] {
  return [...students].sort(compareStudentsByName);
}

/** Some write a compound name with a space, some with a zero-width non-joiner. */
function sortable(name: string | null | undefined): string {
  return (name ?? "").replaceAll("\u200c", " ").replace(/\s+/g, " ").trim();
}

/** Names typed on different keyboards meet in this form. */
export function normalizeStudentName(name: string | null | undefined): string {
  return (name ?? "")
    .trim()
    .replace(/\s+/g, " ")
    .replaceAll("\u064a", "\u06cc")
    .replaceAll("\u0643", "\u06a9");
}

/** Equal for two students whom nobody could tell apart by their names. */
export function studentNameKey({ firstName, lastName }: Pick<Student, "firstName" | "lastName">): string {
  return `${normalizeStudentName(firstName)} ${normalizeStudentName(lastName)}`;
}

/**
 * The students that share their name with another of the list: key to size of the group.
 * Those whose key is in `skip` are left out altogether.
 */
export function findDuplicateStudents<T extends Pick<Student, "firstName" | "lastName">>(
  students: readonly T[],
  skip: ReadonlySet<string> = new Set(),
  keyOf: (student: T, position: number) => string = (_, position) => String(position),
): Map<string, number> {
  const keysByName = new Map<string, string[]>();
  for (const [position, student] of students.entries()) {
    const key = keyOf(student, position);
    if (skip.has(key)) continue;
    const name = studentNameKey(student);
    const keys = keysByName.get(name);
    if (keys) keys.push(key);
    else keysByName.set(name, [key]);
  }
  const groups = [...keysByName.values()].filter((keys) => keys.length > 1);
  return new Map(groups.flatMap((keys) => keys.map((key) => [key, keys.length] as const)));
}
