import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { yearStartOf } from "@/store/rules/academic-years";
import { currentClassroomsOf } from "@/store/rules/classrooms";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import { personIdOf } from "@/store/rules/student-identity";
import { mergeCandidates } from "./match-students";
import type { KnownPerson } from "./pending-accept";
import type { SchoolOffer } from "./school-answers";
import { personKnownAs } from "./school-students";

export interface NewYearRelations {
  /** The classroom into which the teacher has carried these students herself. */
  successor: Classroom | null;
  /** Last year's classroom of these students. */
  predecessor: Classroom | null;
}

export async function newYearRelations(
  { classroom: { startYear } }: SchoolOffer,
  knownPersons: readonly KnownPerson[],
): Promise<NewYearRelations> {
  const persons = new Set(await Promise.all(knownPersons.map(({ person }) => personKnownAs(person))));
  if (!persons.size || startYear === null) return { successor: null, predecessor: null };
  const classrooms = currentClassroomsOf(await repositories.classroom.getAll());

  async function mostKnownOf(candidates: readonly Classroom[]): Promise<Classroom | null> {
    let best: { classroom: Classroom | null; known: number } = { classroom: null, known: 0 };
    for (const classroom of candidates) {
      const students = await repositories.student.getByClassroomId(classroom.id);
      const known = students.filter((student) => persons.has(personIdOf(student))).length;
      if (known > best.known) best = { classroom, known };
    }
    return best.classroom;
  }
  const ofYear = (year: number) => classrooms.filter((classroom) => yearStartOf(classroom) === year);
  return {
    successor: await mostKnownOf(mergeCandidates(ofYear(startYear))),
    predecessor: await mostKnownOf(ofYear(startYear - 1)),
  };
}

/** Last year's classroom of the same school and grade: that of a teacher who stays in her grade and gets new students. */
export async function lastYearsClassOf(offer: SchoolOffer): Promise<Classroom | null> {
  const { grade, startYear } = offer.classroom;
  if (startYear === null) return null;
  const [found, ...others] = currentClassroomsOf(await repositories.classroom.getAll()).filter((own) => {
    const link = classroomSchoolLinkOf(own);
    const isOfSchool = isSchoolLinkActive(link) && link?.organizationId === offer.organizationId;
    return isOfSchool && own.grade === grade && yearStartOf(own) === startYear - 1;
  });
  // Of several nobody knows which one has ended for her.
  return found && !others.length ? found : null;
}
