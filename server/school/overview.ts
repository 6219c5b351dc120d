import { z } from "zod";
import { DEFAULT_SUBJECTS } from "@/store/rules/default-subjects";
import type { Queries } from "../database/database";
import { type Share, sharesOf } from "./shares";

const schoolRow = z.object({
  id: z.string(),
  name: z.string(),
  year: z.number(),
  classes: z.number(),
  students: z.number(),
});
const classRow = z.object({ id: z.string(), name: z.string(), students: z.number() });
const teacherRow = z.object({
  class_id: z.string(),
  phone: z.string(),
  name: z.string().nullable(),
  subject_ids: z.string(),
  answer: z.string().nullable(),
  link_id: z.string().nullable(),
});

const STANDING = "school_places WHERE state = 'here' AND class_id";

/** One line for each school. */
export async function listSchools(queries: Queries): Promise<string[]> {
  const schools = await queries.select(
    schoolRow,
    `WITH current AS (SELECT school_id, school_classes.id FROM school_classes JOIN schools ON schools.id = school_id
        AND schools.year = school_classes.year WHERE is_listed = 1)
      SELECT *, (SELECT count(*) FROM current WHERE school_id = schools.id) AS classes,
        (SELECT count(*) FROM ${STANDING} IN (SELECT id FROM current WHERE school_id = schools.id)) AS students
        FROM schools ORDER BY id`,
  );
  return schools.map(
    ({ id, name, year, classes, students }) =>
      `${id} · ${name} · ${year} · ${classes} classes · ${students} students`,
  );
}

/** The classes of the school's newest year, under each its teachers with their answers. */
export async function describeSchool(queries: Queries, schoolId: string): Promise<string[]> {
  const classes = await queries.select(
    classRow,
    `SELECT id, name, (SELECT count(*) FROM ${STANDING} = school_classes.id) AS students FROM school_classes
      WHERE school_id = ?1 AND is_listed = 1 AND year = (SELECT year FROM schools WHERE id = ?1) ORDER BY grade, name`,
    [schoolId],
  );
  const teachers = await queries.select(
    teacherRow,
    `SELECT class_id, school_offers.phone, teacher_name AS name, subject_ids, answer, link_id
      FROM school_offers LEFT JOIN accounts ON accounts.phone = school_offers.phone
      WHERE is_listed = 1 AND class_id IN (SELECT value FROM json_each(?)) ORDER BY subject_ids, school_offers.phone`,
    [JSON.stringify(classes.map(({ id }) => id))],
  );
  const shares = await sharesOf(
    queries,
    teachers.flatMap(({ answer, link_id }) => (answer === "accepted" && link_id) || []),
  );
  return classes.flatMap(({ id, name, students }) => [
    `${name} · ${students} students`,
    ...teachers
      .filter(({ class_id }) => class_id === id)
      .map((teacher) => {
        const subjects = DEFAULT_SUBJECTS.filter((subject) =>
          JSON.parse(teacher.subject_ids).includes(subject.id),
        );
        const share = shares.find(({ linkId }) => linkId === teacher.link_id);
        const parts = [
          teacher.phone,
          teacher.name,
          subjects.map((subject) => subject.name).join("، ") || "the whole class",
          teacher.answer ?? "no answer yet",
          share && `may be seen: ${describeShare(share)}`,
        ];
        return `  ${parts.filter(Boolean).join(" · ")}`;
      }),
  ]);
}

function describeShare({ aggregate, detail, categories }: Share): string {
  const allowed = Object.entries({ "class figures": aggregate, students: detail, ...categories });
  return allowed.flatMap(([name, isAllowed]) => (isAllowed ? [name] : [])).join(", ") || "nothing";
}
