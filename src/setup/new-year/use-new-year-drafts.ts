import { useState } from "react";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Classroom, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { yearStartOf } from "@/store/rules/academic-years";
import { mySubjectIdsOf } from "@/store/rules/classrooms";
import { isSchoolManagedClassroom } from "./behind-year";
import {
  defaultNewYearAction,
  type NewYearChoice,
  type NewYearDraft,
  newGradeFor,
  suggestedClassroomName,
} from "./new-year-rules";

/** One of the teacher's own current classrooms, as it is now, with what she has decided about it. */
export interface NewYearEntry {
  classroom: Classroom;
  students: readonly Student[];
  draft: NewYearDraft;
  change: (fields: Partial<NewYearDraft>) => void;
}

/** Only what she has changed is kept: classrooms and students come and go while the wizard is open. */
export function useNewYearDrafts(year: number) {
  const { classrooms, isHydrated } = useActiveClassroom();
  const current = classrooms.filter((classroom) => !isArchivedClassroom(classroom));
  const own = current.filter((classroom) => !isSchoolManagedClassroom(classroom));
  const rosters = useLiveQuery(rostersOf, [own.map(({ id }) => id).join(" ")], {
    errorMessage: "خطا در بارگذاری اطلاعات",
  });
  const [changes, setChanges] = useState<Record<string, Partial<NewYearDraft>>>({});

  const entries = own.flatMap((classroom): NewYearEntry[] => {
    const { id } = classroom;
    const students = rosters.data?.[id];
    if (!students) return [];
    return [
      {
        classroom,
        students,
        draft: { ...firstDraft(classroom, students, year), ...changes[id] },
        change: (fields) => setChanges((before) => ({ ...before, [id]: { ...before[id], ...fields } })),
      },
    ];
  });
  return {
    entries,
    fromSchool: current.filter(isSchoolManagedClassroom),
    isLoading: !isHydrated || (own.length > 0 && !entries.length),
    error: rosters.error,
    isTouched: Object.keys(changes).length > 0,
  };
}

async function rostersOf(classroomIds: string): Promise<Record<string, Student[]>> {
  const rosters = classroomIds
    .split(" ")
    .map(async (id) => [id, await repositories.student.getByClassroomId(id)] as const);
  return Object.fromEntries(await Promise.all(rosters));
}

function firstDraft(classroom: Classroom, students: readonly Student[], year: number): NewYearDraft {
  const { name, grade } = classroom;
  const action = (yearStartOf(classroom) ?? 0) >= year ? "skip" : defaultNewYearAction(grade);
  const newGrade = newGradeFor(action === "skip" ? "promote" : action, grade) ?? grade;
  return {
    action,
    newName: suggestedClassroomName(name, grade, newGrade),
    carry: new Set(students.map(({ id }) => id)),
    copySensitive: false,
  };
}

/** What changes with another decision about the classroom. */
export function draftAfterAction(
  classroom: Classroom,
  action: NewYearDraft["action"],
): Partial<NewYearDraft> {
  const { name, grade } = classroom;
  const newGrade = newGradeFor(action === "skip" ? "archiveOnly" : action, grade) ?? grade;
  return {
    action,
    newName: suggestedClassroomName(name, grade, newGrade),
    branch: undefined,
    subjectIds: action === "sameGrade" ? [...(mySubjectIdsOf(classroom) ?? [])] : undefined,
  };
}

export function hasSuccessor({ draft }: NewYearEntry): boolean {
  return draft.action === "promote" || draft.action === "sameGrade";
}

export function carriedOf({ students, draft }: NewYearEntry): Student[] {
  return students.filter(({ id }) => draft.carry.has(id));
}

export function choicesOf(entries: readonly NewYearEntry[]): NewYearChoice[] {
  return entries.flatMap((entry): NewYearChoice[] => {
    const { action, newName, branch, subjectIds, copySensitive } = entry.draft;
    if (action === "skip") return [];
    return [
      {
        classroomId: entry.classroom.id,
        action,
        newName,
        ...(branch && { branch }),
        ...(subjectIds && { subjectIds }),
        ...(action === "promote" && { carryStudentIds: carriedOf(entry).map(({ id }) => id), copySensitive }),
      },
    ];
  });
}
