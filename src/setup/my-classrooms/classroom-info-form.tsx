import { zodResolver } from "@hookform/resolvers/zod";
import { useState } from "react";
import { useForm } from "react-hook-form";
import { z } from "zod/mini";
import {
  type ClassroomFormValues,
  refineSecondaryClassroom,
  secondaryClassroomShape,
} from "@/shell/classroom/classroom-schema";
import { Button } from "@/shell/controls/button";
import { TextField } from "@/shell/controls/text-field";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { useFocusFirst } from "@/shell/controls/use-focus-first";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Classroom } from "@/store/core/records";
import { isCanonicalAcademicYear } from "@/store/rules/academic-years";
import { ClassroomFields } from "../classroom/classroom-fields";
import { classroomHasHistory } from "./classroom-rows";
import { classroomValuesOf } from "./classroom-values";
import { gradeChangeCheck } from "./grade-change";
import { GradeChangePanel } from "./grade-change-panel";

const GRADE_ERROR = "پایه باید بین ۱ تا ۱۲ باشد";

const classroomInfoSchema = z
  .object({
    name: z
      .string()
      .check(
        z.minLength(2, "نام کلاس باید حداقل ۲ کاراکتر باشد"),
        z.maxLength(100, "نام نباید بیشتر از ۱۰۰ کاراکتر باشد"),
      ),
    grade: z.int(GRADE_ERROR).check(z.minimum(1, GRADE_ERROR), z.maximum(12, GRADE_ERROR)),
    academicYear: z.string().check(z.refine(isCanonicalAcademicYear, "سال تحصیلی را از فهرست انتخاب کن")),
    ...secondaryClassroomShape,
  })
  .check(z.superRefine(refineSecondaryClassroom));

export interface ClassroomEdit {
  values: ClassroomFormValues;
  /** What the form showed at first. */
  opened: ClassroomFormValues;
}

interface ClassroomInfoFormProps {
  classroom: Classroom;
  /** What an earlier save didn't store. */
  unsaved: ClassroomEdit | undefined;
  isSaving: boolean;
  onSave: (edit: ClassroomEdit) => void;
  onCancel: () => void;
}

export function ClassroomInfoForm({
  classroom,
  unsaved,
  isSaving,
  onSave,
  onCancel,
}: ClassroomInfoFormProps) {
  const [opened] = useState(unsaved?.opened ?? classroomValuesOf(classroom));
  const form = useForm<ClassroomFormValues>({
    resolver: zodResolver(classroomInfoSchema),
    defaultValues: unsaved?.values ?? opened,
  });
  const { register, handleSubmit, formState } = form;
  const place = useFocusFirst<HTMLFormElement>();
  // Until the answer is there, the classroom counts as having history.
  const { data: hasHistory = true } = useLiveQuery(classroomHasHistory, [classroom.id]);
  /** Another grade was chosen and waits for her answer. */
  const [waiting, setWaiting] = useState<{ values: ClassroomFormValues; reason: "confirm" | "newYear" }>();
  const saveButton = useFocusBack(waiting !== undefined);

  function submit(values: ClassroomFormValues) {
    const isGradeChosen = values.grade !== opened.grade;
    const reason = isGradeChosen ? gradeChangeCheck(classroom.grade, values.grade, hasHistory) : "none";
    if (reason === "none") onSave({ values, opened });
    else setWaiting({ values, reason });
  }

  return (
    <form ref={place} noValidate className="grid gap-4 p-1" onSubmit={handleSubmit(submit)}>
      <div inert={waiting !== undefined} className="grid gap-4 inert:opacity-60">
        <TextField {...register("name")} label="نام کلاس" error={formState.errors.name?.message} />
        <ClassroomFields form={form} classroom={classroom} />
      </div>
      {waiting && (
        <GradeChangePanel
          reason={waiting.reason}
          isSaving={isSaving}
          onChange={() => onSave({ values: waiting.values, opened })}
          onCancel={() => setWaiting(undefined)}
        />
      )}
      <div className="grid grid-cols-2 gap-2">
        <Button ref={saveButton} type="submit" disabled={isSaving || waiting !== undefined}>
          {isSaving ? "ذخیره..." : "ذخیره"}
        </Button>
        <Button variant="secondary" onClick={onCancel}>
          انصراف
        </Button>
      </div>
    </form>
  );
}
