import { db } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { Classroom, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { formatAcademicYear, parseAcademicYearText, yearStartOf } from "@/store/rules/academic-years";
import { mySubjectIdsOf } from "@/store/rules/classrooms";
import {
  classroomSchoolLinkOf,
  studentSchoolLinkOf,
  withClassroomSchoolLink,
  withStudentSchoolLink,
} from "@/store/rules/school-link";
import {
  classroomUpdateFor,
  contactUpdateFor,
  identityUpdateFor,
  withContactPatch,
} from "@/store/rules/school-merge";
import { assertSchoolWrite } from "@/store/rules/school-write-guard";
import { personIdOf } from "@/store/rules/student-identity";
import { normalizeStudentName } from "@/store/rules/student-names";
import { trimmedText } from "@/store/rules/untrusted";
import { type ChangeCounts, NO_CHANGES } from "./change-counts";
import type { LinkedClassroom } from "./linked-classrooms";
import { nameKeyOf } from "./match-students";
import type { SchoolChange } from "./school-answers";
import { schoolMoves } from "./school-moves";
import type { SchoolChangesPage } from "./school-offer-api";
import { addSchoolStudent, personKnownAs, type SchoolStudent, schoolIdentityOf } from "./school-students";
import { withFileOfSchool } from "./store-merged-classroom";

/**
 * Brings a classroom to what the school says, all of the page or nothing. Most pages tell what is known already: the
 * rows are compared first, and without news nothing is written.
 */
export async function applyChanges(
  { classroom, link }: LinkedClassroom,
  { changes, sealsSchoolFile }: Pick<SchoolChangesPage, "changes" | "sealsSchoolFile">,
): Promise<ChangeCounts> {
  const { organizationId, orgClassroomId, linkId } = link;
  const students = await studentsOfSchool(classroom.id, organizationId);

  function isNews(change: SchoolChange): boolean {
    if (change.entity === "classrooms") {
      if (!change.payload) return false;
      const { row, gradeHeld } = followClassroom(classroom, change.payload);
      return gradeHeld || differs(db.classrooms.name, classroom, row);
    }
    const known = students.get(change.id);
    return !known || differs(db.students.name, known, followStudent(known, change, sealsSchoolFile).row);
  }
  const ours = changes.filter(({ entity, id, deleted }) =>
    entity === "classrooms" ? id === orgClassroomId && !deleted : entity === "students" && id,
  );
  const counts = { ...NO_CHANGES };
  // With one of them all are followed: a later change may take back an earlier one.
  if (!ours.some(isNews)) return counts;

  await db.transaction("rw", db.classrooms, db.students, async () => {
    let elsewhere: Map<string, Student> | undefined;
    for (const change of ours) {
      const { id, payload } = change;
      if (change.entity === "classrooms") {
        if (payload) await changeClassroom(payload);
        continue;
      }
      const known = students.get(id) ?? (await joinCarriedOver(change));
      if (known) {
        await changeStudent(known.id, change);
        continue;
      }
      if (change.deleted || change.moved) {
        schoolMoves.remove({ orgStudentId: id, toClassroomId: classroom.id });
        continue;
      }
      if (!payload) continue;
      elsewhere ??= await studentsOfSchool(undefined, organizationId);
      const other = elsewhere.get(id);
      if (other) {
        const move = {
          organizationId,
          orgStudentId: id,
          fromStudentId: other.id,
          toClassroomId: classroom.id,
          linkId,
          latest: { change, sealsSchoolFile },
        };
        if (schoolMoves.add(move)) counts.moved++;
        continue;
      }
      const personId = trimmedText(payload.personId);
      const place = {
        organizationId,
        classroomId: classroom.id,
        sealsSchoolFile,
        ...(personId && { personId }),
      };
      const added = await addSchoolStudent({ ...payload, id }, place);
      if (!added) continue;
      students.set(id, added);
      counts.added++;
    }
  });
  return counts;

  async function changeClassroom(payload: Payload): Promise<void> {
    await repositories.classroom.writeSchoolLink(classroom.id, (copy) => {
      const { row, gradeHeld } = followClassroom(copy, payload);
      counts.gradeHeld ||= gradeHeld;
      if (differs(db.classrooms.name, copy, row)) counts.classroom++;
      return row;
    });
  }

  /** Whom the teacher has carried over herself. The number isn't enough, for an office may give it to another child. */
  async function joinCarriedOver({ id, payload }: SchoolChange): Promise<Student | null | undefined> {
    const personId = await personKnownAs(trimmedText(payload?.personId));
    const school = schoolIdentityOf({ ...payload, id });
    const isSame = (row: Student) =>
      nameKeyOf(row) === nameKeyOf(school) ||
      (!!row.nationalCode && row.nationalCode === school.nationalCode);
    const classmates = await repositories.student.getByClassroomId(classroom.id);
    const own = classmates.find(
      (row) => !studentSchoolLinkOf(row) && personIdOf(row) === personId && isSame(row),
    );
    if (!own) return undefined;
    const link = { organizationId, orgStudentId: id, schoolContact: {} };
    return repositories.student.writeSchoolFields(own.id, (copy) => withStudentSchoolLink(copy, link));
  }

  async function changeStudent(studentId: string, change: SchoolChange): Promise<void> {
    const changed = await repositories.student.writeSchoolFields(studentId, (copy) => {
      const { row, ...what } = followStudent(copy, change, sealsSchoolFile);
      if (what.departed) counts.departed++;
      if (what.corrected) counts.corrected++;
      if (what.contacts) counts.contacts++;
      return row;
    });
    if (changed) students.set(change.id, changed);
  }
}

type Payload = NonNullable<SchoolChange["payload"]>;

/** By the school's id; without a classroom those of all classrooms. */
async function studentsOfSchool(
  classroomId: string | undefined,
  organizationId: string,
): Promise<Map<string, Student>> {
  const rows = classroomId
    ? await db.students.where("classroomId").equals(classroomId).toArray()
    : await db.students.toArray();
  const students = new Map<string, Student>();
  for (const row of rows) {
    const link = isLive(row) && studentSchoolLinkOf(row);
    if (!link || link.organizationId !== organizationId || students.has(link.orgStudentId)) continue;
    students.set(link.orgStudentId, row);
  }
  return students;
}

function differs(tableName: string, row: object, wanted: object): boolean {
  return assertSchoolWrite(tableName, row, wanted).length > 0;
}

function followClassroom(
  classroom: Classroom,
  { name, grade, yearStart, academicYear }: Payload,
): { row: Classroom; gradeHeld: boolean } {
  const link = classroomSchoolLinkOf(classroom);
  if (!link) return { row: classroom, gradeHeld: false };
  const { patch, schoolName, gradeHeld } = classroomUpdateFor(
    {
      name: classroom.name,
      grade: classroom.grade,
      year: yearStartOf(classroom) ?? null,
      hasSubjects: mySubjectIdsOf(classroom) !== undefined,
    },
    link,
    {
      name: typeof name === "string" ? name : null,
      grade: typeof grade === "number" ? grade : null,
      year: typeof yearStart === "number" ? yearStart : (parseAcademicYearText(academicYear) ?? null),
    },
    formatAcademicYear,
  );
  return { row: withClassroomSchoolLink({ ...classroom, ...patch }, { ...link, schoolName }), gradeHeld };
}

/** A student who is gone keeps her row and all that was recorded about her. */
export function followStudent(
  student: Student,
  { id, deleted, moved, payload }: SchoolChange,
  sealsSchoolFile: boolean,
): { row: Student; departed?: boolean; corrected?: boolean; contacts?: boolean } {
  const link = studentSchoolLinkOf(student);
  if (!link) return { row: student };
  if (deleted || moved) {
    const departed = moved ? "moved" : "left";
    return {
      row: withStudentSchoolLink(student, { ...link, departed }),
      departed: link.departed !== departed,
    };
  }
  if (!payload) return { row: student };
  const school: SchoolStudent = { ...payload, id };
  const identity = identityUpdateFor(student, link, schoolIdentityOf(school), normalizeStudentName);
  const contact = contactUpdateFor(student, link, school);
  const { departed: _, ...present } = link;
  const row = withStudentSchoolLink(withContactPatch({ ...student, ...identity.patch }, contact.patch), {
    ...present,
    fromSchool: identity.fromSchool,
    schoolContact: contact.snapshot,
  });
  return {
    row: withFileOfSchool(row, school, sealsSchoolFile),
    corrected: Object.keys(identity.patch).length > 0,
    contacts: contact.changed,
  };
}
