import type { Classroom, Student } from "@/store/core/records";
import { archivedAtOf } from "@/store/rules/classrooms";
import { groupBy } from "@/store/rules/group-by";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import { normalizeStudentName } from "@/store/rules/student-names";
import type { SchoolOfferDetail } from "./school-answers";
import type { OfferAcceptance } from "./school-offer-api";

/*
 * Which students of the school's list are the teacher's own. Only what the server knows for sure is taken without
 * asking her: two children may well have the same name.
 */

export interface MatchRow {
  school: SchoolOfferDetail["preview"][number];
  /** "person" and "bidx" are certain: the same person as in an earlier year, or the same national code. */
  rule: "person" | "bidx" | "name" | "ambiguous" | "added";
  /** The teacher's student, by id. */
  suggested: string | null;
  /** Whether the pair holds unless the teacher says otherwise. */
  checked: boolean;
  /** The names are equal, but the national codes are not. */
  codeMismatch?: true;
}

export interface MatchPlan {
  /** In the order of the school's list. */
  rows: MatchRow[];
  /** The teacher's students whom no row suggests. */
  unmatchedMine: string[];
}

/** From a student of the school to the teacher's one; null adds a new student. */
export type MatchChoice = ReadonlyMap<string, string | null>;

export type AcceptedPair = OfferAcceptance["pairs"][number];

export const DOUBLE_PAIR_MESSAGE = "هر دانش‌آموز تو فقط یک جفت دارد";

/** `detail` has to be the one that was asked for with the classroom of `mine`. */
export function planMatch(
  preview: SchoolOfferDetail["preview"],
  mine: readonly Student[],
  { pairs, ambiguous }: Pick<SchoolOfferDetail, "pairs" | "ambiguous">,
): MatchPlan {
  const ownIds = new Set(mine.map(({ id }) => id));
  const certain = new Map(
    pairs
      .filter(({ studentRecordId }) => ownIds.has(studentRecordId))
      .map((pair) => [pair.orgStudentId, pair]),
  );
  const taken = new Set([...certain.values()].map(({ studentRecordId }) => studentRecordId));
  const free = groupBy(
    mine.filter(({ id }) => !taken.has(id)),
    nameKeyOf,
  );
  const unsure = new Set(ambiguous);
  const unpaired = groupBy(
    preview.filter(({ id }) => !certain.has(id) && !unsure.has(id)),
    nameKeyOf,
  );

  const rows = preview.map((school): MatchRow => {
    const pair = certain.get(school.id);
    if (pair) return { school, rule: pair.method, suggested: pair.studentRecordId, checked: true };
    const open = { school, suggested: null, checked: false };
    if (unsure.has(school.id)) return { ...open, rule: "ambiguous" };
    const name = nameKeyOf(school);
    const [namesake, ...others] = free.get(name) ?? [];
    if (!namesake) return { ...open, rule: "added" };
    if (others.length || (unpaired.get(name)?.length ?? 0) > 1) return { ...open, rule: "ambiguous" };
    // The server would have paired equal codes itself.
    const codeMismatch = school.hasNationalCode && !!namesake.nationalCode?.trim();
    return { ...open, rule: "name", suggested: namesake.id, ...(codeMismatch && { codeMismatch }) };
  });
  const suggested = new Set(rows.map((row) => row.suggested));
  return { rows, unmatchedMine: mine.filter(({ id }) => !suggested.has(id)).map(({ id }) => id) };
}

export function initialChoice({ rows }: MatchPlan): Map<string, string | null> {
  return new Map(rows.map((row) => [row.school.id, row.checked ? row.suggested : null]));
}

/** Throws when two rows have the same student of the teacher. */
export function pairsFrom({ rows }: MatchPlan, choice: MatchChoice): AcceptedPair[] {
  const taken = new Set<string>();
  return rows.flatMap(({ school, rule, suggested, checked }) => {
    const chosen = choice.get(school.id);
    const target = chosen === undefined ? checked && suggested : chosen;
    if (!target) return [];
    if (taken.has(target)) throw new Error(DOUBLE_PAIR_MESSAGE);
    taken.add(target);
    const isSuggestion = target === suggested && rule !== "ambiguous" && rule !== "added";
    return { orgStudentId: school.id, studentRecordId: target, method: isSuggestion ? rule : "manual" };
  });
}

/** Many would be added and nearly as many stay without a pair: it looks like two lists of the same children. */
export function mergeLooksWrong(merge: {
  sameGrade: boolean;
  paired: number;
  added: number;
  stays: number;
}): boolean {
  const fewer = Math.min(merge.added, merge.stays);
  const more = Math.max(merge.added, merge.stays);
  return merge.sameGrade && fewer > 0 && fewer >= 0.6 * more && merge.paired < fewer;
}

/** The classrooms that may join an offer: current ones that belong to no school. */
export function mergeCandidates<T extends Pick<Classroom, "archivedAt" | "schoolLink">>(
  classrooms: readonly T[],
): T[] {
  return classrooms.filter(
    (classroom) => !archivedAtOf(classroom) && !isSchoolLinkActive(classroomSchoolLinkOf(classroom)),
  );
}

/** First and last name must both be equal: «علی رضا احمدی» may be two people. */
export function nameKeyOf({ firstName, lastName }: Pick<Student, "firstName" | "lastName">): string {
  return `${normalizeStudentName(firstName ?? "")}\0${normalizeStudentName(lastName ?? "")}`;
}
