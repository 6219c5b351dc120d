import { useState } from "react";
import { studentService } from "@/roster/student-service";
import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { useWrite } from "@/shell/use-write";
import { db } from "@/store/core/db";
import type { Student } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { mergeChanges } from "@/store/rules/merge-changes";
import { findDuplicateStudents } from "@/store/rules/student-names";
import { formValuesOf } from "./form-values-of";
import type { StudentFormValues } from "./student-form-schema";

type Outcome = "done" | "duplicate" | "error";

/** Adds a student to the active classroom. A namesake is asked about first, never refused. */
export function useStudentCreate() {
  const { run, setPendingDuplicate, ...state } = useSave("خطا در ثبت دانش‌آموز");

  function create(
    values: StudentFormValues,
    onDone: () => void,
    { ignoreDuplicate = false } = {},
  ): Promise<Outcome> {
    return run(async () => {
      const classroomId = await requireActiveClassroomId();
      if (!ignoreDuplicate && (await hasNamesake(classroomId, values))) {
        setPendingDuplicate(values);
        return "duplicate";
      }
      setPendingDuplicate(undefined);
      await studentService.createStudent({ ...values, classroomId });
      onDone();
      return "done";
    });
  }

  return {
    ...state,
    create,
    confirmDuplicate: async (onDone: () => void): Promise<Outcome> =>
      state.pendingDuplicate ? create(state.pendingDuplicate, onDone, { ignoreDuplicate: true }) : "error",
    dismissDuplicate: () => setPendingDuplicate(undefined),
  };
}

/**
 * Changes the student whom the form was opened with: what another tab has stored meanwhile stays, except where the
 * teacher has changed the same. The namesakes are those of the student's own classroom, which need not be the active one.
 */
export function useStudentUpdate(opened: Student) {
  const { run, setPendingDuplicate, ...state } = useSave("خطا در ویرایش اطلاعات دانش‌آموز");

  async function save(id: string, values: StudentFormValues, onDone: () => void): Promise<Outcome> {
    await db.transaction("rw", db.students, db.classrooms, async () => {
      const stored = await studentService.getById(id);
      await studentService.updateStudent(id, stored ? onTopOf(stored, opened, values) : values);
    });
    setPendingDuplicate(undefined);
    onDone();
    return "done";
  }

  return {
    ...state,
    update: (id: string, values: StudentFormValues, onDone: () => void): Promise<Outcome> =>
      run(async () => {
        const student = await studentService.getById(id);
        if (!student) throw new TeacherError("دانش‌آموز یافت نشد");
        if (await hasNamesake(student.classroomId, onTopOf(student, opened, values), id)) {
          setPendingDuplicate(values);
          return "duplicate";
        }
        return save(id, values, onDone);
      }),
    confirmDuplicate: async (id: string, onDone: () => void): Promise<Outcome> => {
      const { pendingDuplicate } = state;
      return pendingDuplicate ? run(() => save(id, pendingDuplicate, onDone)) : "error";
    },
    dismissDuplicate: () => setPendingDuplicate(undefined),
  };
}

/** The numbers go together with their owners: a mix of two versions could name one owner twice. */
function onTopOf(stored: Student, opened: Student, values: StudentFormValues): StudentFormValues {
  const phones = ["parentPhone", "parentPhoneOwner", "extraPhones"] as const;
  return mergeChanges(values, formValuesOf(opened), formValuesOf(stored), phones);
}

function useSave(fallback: string) {
  const { isBusy, error, run } = useWrite();
  const [pendingDuplicate, setPendingDuplicate] = useState<StudentFormValues>();

  async function attempt(save: () => Promise<Outcome>): Promise<Outcome> {
    let outcome: Outcome = "error";
    await run(async () => {
      outcome = await save();
    }, fallback);
    return outcome;
  }

  return { run: attempt, pendingDuplicate, setPendingDuplicate, isLoading: isBusy, error };
}

const FORM_KEY = "__form__";

async function hasNamesake(
  classroomId: string,
  { firstName, lastName }: StudentFormValues,
  ownId = "",
): Promise<boolean> {
  const classmates = await studentService.getStudents(classroomId);
  const students = [...classmates, { id: FORM_KEY, firstName, lastName }];
  return findDuplicateStudents(students, new Set([ownId]), ({ id }) => id).has(FORM_KEY);
}
