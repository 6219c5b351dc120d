import { zodResolver } from "@hookform/resolvers/zod";
import { useEffect, useState } from "react";
import { useForm } from "react-hook-form";
import { z } from "zod/mini";
import {
  type ClassroomFormValues,
  refineSecondaryClassroom,
  secondaryClassroomShape,
} from "@/shell/classroom/classroom-schema";
import { Button } from "@/shell/controls/button";
import { SelectNative } from "@/shell/controls/select-native";
import { TextField } from "@/shell/controls/text-field";
import type { Classroom } from "@/store/core/records";
import { academicYearOptions, isCanonicalAcademicYear, yearStartOf } from "@/store/rules/academic-years";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeHasBranches } from "@/store/rules/grades";
import { classroomGradeYearLocked } from "@/store/rules/school-link";
import { BranchPicker } from "../classroom/branch-picker";
import { GradePicker } from "../classroom/grade-picker";
import { MySubjectsPicker } from "../classroom/my-subjects-picker";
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
  const { register, handleSubmit, setFocus, setValue, watch, clearErrors, formState } =
    useForm<ClassroomFormValues>({
      resolver: zodResolver(classroomInfoSchema),
      defaultValues: unsaved?.values ?? opened,
    });
  useEffect(() => setFocus("name"), [setFocus]);
  const { errors, isSubmitted } = formState;
  const { grade, branch, mySubjectIds = [] } = watch();
  const hasHistory = useHasHistory(classroom.id);
  /** Another grade was chosen and waits for her answer. */
  const [waiting, setWaiting] = useState<{ values: ClassroomFormValues; reason: "confirm" | "newYear" }>();
  const isLocked = classroomGradeYearLocked(classroom);
  const checked = { shouldValidate: isSubmitted };

  function submit(values: ClassroomFormValues) {
    const isGradeChosen = values.grade !== opened.grade;
    const reason = isGradeChosen ? gradeChangeCheck(classroom.grade, values.grade, hasHistory) : "none";
    if (reason === "none") onSave({ values, opened });
    else setWaiting({ values, reason });
  }

  return (
    <form noValidate className="grid gap-4 p-1" onSubmit={handleSubmit(submit)}>
      <div inert={waiting !== undefined} className="grid gap-4 inert:opacity-60">
        <TextField {...register("name")} label="نام کلاس" error={errors.name?.message} />
        {isLocked ? (
          <p className="text-muted-foreground text-sm">
            پایه‌ی {toPersianDigits(classroom.grade)} و سال {classroom.academicYear} از فهرست مدرسه است و اینجا
            عوض نمی‌شود.
          </p>
        ) : (
          <GradePicker
            value={grade}
            error={errors.grade?.message}
            onChange={(next) => {
              setValue("grade", next, checked);
              setValue("mySubjectIds", []);
              if (!gradeHasBranches(next)) setValue("branch", undefined);
              // What the earlier grade lacked, this one may not need.
              clearErrors(["branch", "mySubjectIds"]);
            }}
          />
        )}
        <BranchPicker
          grade={grade}
          value={branch}
          error={errors.branch?.message}
          onChange={(next) => {
            setValue("branch", next, checked);
            setValue("mySubjectIds", []);
          }}
        />
        <MySubjectsPicker
          grade={grade}
          branch={branch}
          value={mySubjectIds}
          error={errors.mySubjectIds?.message}
          onChange={(ids) => setValue("mySubjectIds", ids, checked)}
        />
        {!isLocked && (
          <SelectNative label="سال تحصیلی" error={errors.academicYear?.message} {...register("academicYear")}>
            {academicYearOptions(yearStartOf(classroom)).map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </SelectNative>
        )}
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
        <Button type="submit" disabled={isSaving || waiting !== undefined}>
          {isSaving ? "ذخیره..." : "ذخیره"}
        </Button>
        <Button variant="secondary" onClick={onCancel}>
          انصراف
        </Button>
      </div>
    </form>
  );
}

/** Asked once; until the answer is there, the classroom counts as having history. */
function useHasHistory(classroomId: string): boolean {
  const [hasHistory, setHasHistory] = useState(true);
  useEffect(() => {
    classroomHasHistory(classroomId).then(setHasHistory, () => undefined);
  }, [classroomId]);
  return hasHistory;
}
