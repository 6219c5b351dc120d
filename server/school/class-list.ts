import { z } from "zod";
import { formatAcademicYear } from "@/store/rules/academic-years";
import type { Queries } from "../database/database";
import type { Encryption } from "../encryption";
import type { Link, Teacher } from "./offers";
import type { StudentContent, StudentSecrets } from "./read-students";

const MOST_CHANGES = 200;

const studentRow = z.object({
  id: z.string(),
  number_trace: z.string(),
  code_trace: z.string().nullable(),
  content: z.string(),
  secrets: z.string(),
});
export type StudentRow = z.infer<typeof studentRow>;

/** Who stands in the class now. */
export function classListOf(queries: Queries, classId: string): Promise<StudentRow[]> {
  return queries.select(
    studentRow,
    `SELECT school_students.* FROM school_places JOIN school_students ON school_students.id = student_id
      WHERE class_id = ? AND state = 'here' ORDER BY seq`,
    [classId],
  );
}

/** All that the office has sent about a student: only for a teacher who has accepted the class. */
export function studentAnswer({ id, content, secrets }: StudentRow, encryption: Encryption) {
  const open: StudentContent = JSON.parse(content);
  const secret: StudentSecrets = JSON.parse(encryption.decrypt(secrets));
  return { id, ...open, ...secret };
}

const placeRow = studentRow.extend({
  state: z.enum(["here", "moved", "left"]),
  seq: z.number(),
  /** Whoever comes to the class later may have been the teacher's in an earlier year. */
  person_id: z.string().nullable(),
});

/** The newest state of the class and of each of its students after the cursor, as far as a page goes. */
export async function changesOf(
  queries: Queries,
  encryption: Encryption,
  { accountId }: Teacher,
  link: Link,
  since: number,
) {
  const places = await queries.select(
    placeRow,
    `SELECT school_students.*, state, seq, person_id
      FROM school_places JOIN school_students ON school_students.id = student_id
        LEFT JOIN school_persons ON account_id = ? AND school_persons.school_id = school_students.school_id
          AND school_persons.number_trace = school_students.number_trace
      WHERE class_id = ? AND seq > ? ORDER BY seq LIMIT ${MOST_CHANGES + 1}`,
    [accountId, link.class_id, since],
  );
  const students = places.map((row) => ({
    entity: "students",
    id: row.id,
    seq: row.seq,
    deleted: row.state === "left",
    moved: row.state === "moved",
    payload: row.state === "here" ? { ...studentAnswer(row, encryption), personId: row.person_id } : null,
  }));
  const { name, grade, year } = link;
  const ofClass = {
    entity: "classrooms",
    id: link.class_id,
    seq: link.class_seq,
    deleted: false,
    moved: false,
    payload: { name, grade, yearStart: year, academicYear: formatAcademicYear(year) },
  };
  const changes = [...(ofClass.seq > since ? [ofClass] : []), ...students].sort((a, b) => a.seq - b.seq);
  const page = changes.slice(0, MOST_CHANGES);
  return {
    changes: page,
    nextCursor: page.at(-1)?.seq ?? since,
    hasMore: changes.length > page.length,
  };
}
