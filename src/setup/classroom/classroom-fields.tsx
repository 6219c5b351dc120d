import type { UseFormReturn } from "react-hook-form";
import type { ClassroomFormValues } from "@/shell/classroom/classroom-schema";
import { SelectNative } from "@/shell/controls/select-native";
import type { Classroom } from "@/store/core/records";
import { academicYearOptions, yearStartOf } from "@/store/rules/academic-years";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeHasBranches } from "@/store/rules/grades";
import { classroomGradeYearLocked } from "@/store/rules/school-link";
import { BranchPicker } from "./branch-picker";
import { GradePicker } from "./grade-picker";
import { MySubjectsPicker } from "./my-subjects-picker";

/** Stands for an Arabic letter: without one before it, the later of two years would be read first. */
const READING_ORDER = "\u061c";
const CHECKED = { shouldValidate: true };

interface ClassroomFieldsProps {
  form: UseFormReturn<ClassroomFormValues>;
  /** Absent while it is still to be made. */
  classroom?: Classroom;
}

/** What a classroom's form asks besides the name. */
export function ClassroomFields({ form, classroom }: ClassroomFieldsProps) {
  const { register, setValue, watch, clearErrors, formState } = form;
  const { errors } = formState;
  const { grade, branch, mySubjectIds = [] } = watch();
  const isLocked = classroomGradeYearLocked(classroom);
  return (
    <>
      {isLocked && classroom ? (
        <p className="text-muted-foreground text-sm">
          پایه‌ی {toPersianDigits(classroom.grade)} و سال {classroom.academicYear} از فهرست مدرسه است و اینجا
          عوض نمی‌شود.
        </p>
      ) : (
        <GradePicker
          value={grade}
          error={errors.grade?.message}
          onChange={(next) => {
            setValue("grade", next, CHECKED);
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
          setValue("branch", next, CHECKED);
          setValue("mySubjectIds", []);
        }}
      />
      <MySubjectsPicker
        grade={grade}
        branch={branch}
        value={mySubjectIds}
        error={errors.mySubjectIds?.message}
        onChange={(ids) => setValue("mySubjectIds", ids, CHECKED)}
      />
      {!isLocked && (
        <SelectNative label="سال تحصیلی" error={errors.academicYear?.message} {...register("academicYear")}>
          {academicYearOptions(yearStartOf(classroom)).map(({ value, label }) => (
            <option key={value} value={value}>
              {READING_ORDER}
              {label}
            </option>
          ))}
        </SelectNative>
      )}
    </>
  );
}
