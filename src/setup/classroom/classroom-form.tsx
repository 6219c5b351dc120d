import { zodResolver } from "@hookform/resolvers/zod";
import { Shuffle } from "lucide-react";
import { useId } from "react";
import { useForm } from "react-hook-form";
import type { z } from "zod/mini";
import { classroomSchema } from "@/shell/classroom/classroom-schema";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { FieldError, FieldLabel } from "@/shell/controls/field";
import { Input } from "@/shell/controls/input";
import { SelectNative } from "@/shell/controls/select-native";
import { academicYearOptions, getCurrentAcademicYear } from "@/store/rules/academic-years";
import { branchOf } from "@/store/rules/classrooms";
import { gradeHasBranches } from "@/store/rules/grades";
import { BranchPicker } from "./branch-picker";
import { DEFAULT_CLASSROOM_NAMES, randomClassroomName } from "./class-names";
import { GradePicker } from "./grade-picker";
import { MySubjectsPicker } from "./my-subjects-picker";
import { SchoolClassroomChoice } from "./school-classroom-choice";

type Values = z.input<typeof classroomSchema>;

const CHECKED = { shouldValidate: true };

export function ClassroomForm() {
  const { goOn } = useOnboardingWay();
  const id = useId();
  const draft = useOnboardingStore((store) => store.classroom);
  const setClassroom = useOnboardingStore((store) => store.setClassroom);
  const { register, handleSubmit, setValue, getValues, watch, clearErrors, formState } = useForm<Values>({
    resolver: zodResolver(classroomSchema),
    defaultValues: {
      name: draft?.name ?? randomClassroomName(),
      grade: draft?.grade ?? 0,
      academicYear: draft?.academicYear ?? getCurrentAcademicYear(),
      branch: draft?.branch,
      mySubjectIds: draft?.mySubjectIds,
    },
  });
  const { errors } = formState;
  const { grade, branch, mySubjectIds = [] } = watch();

  return (
    <form
      noValidate
      className="grid gap-5"
      onSubmit={handleSubmit((values) => {
        const branch = branchOf(values);
        setClassroom({
          name: values.name,
          grade: values.grade,
          academicYear: values.academicYear,
          ...(branch && { branch }),
          ...(values.mySubjectIds?.length && { mySubjectIds: values.mySubjectIds }),
        });
        goOn("/onboarding/schedule");
      })}
    >
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={id}>نام کلاس</FieldLabel>
        <div className="flex gap-2">
          <Input
            {...register("name")}
            id={id}
            autoComplete="off"
            placeholder={`مثال: ${DEFAULT_CLASSROOM_NAMES[0]}`}
            aria-invalid={errors.name ? true : undefined}
            aria-describedby={errors.name ? `${id}-error` : undefined}
          />
          <Button
            variant="secondary"
            aria-label="پیشنهاد تصادفی"
            onClick={() => setValue("name", randomClassroomName(getValues("name")), CHECKED)}
          >
            <Shuffle />
          </Button>
        </div>
        {errors.name && <FieldError id={`${id}-error`}>{errors.name.message}</FieldError>}
      </div>
      <GradePicker
        value={grade}
        error={errors.grade?.message}
        onChange={(next) => {
          setValue("grade", next, CHECKED);
          setValue("mySubjectIds", undefined);
          if (!gradeHasBranches(next)) setValue("branch", undefined);
          // What the earlier grade lacked, this one may not need.
          clearErrors(["branch", "mySubjectIds"]);
        }}
      />
      <BranchPicker
        grade={grade}
        value={branch}
        error={errors.branch?.message}
        onChange={(next) => {
          setValue("branch", next, CHECKED);
          setValue("mySubjectIds", undefined);
        }}
      />
      <MySubjectsPicker
        grade={grade}
        branch={branch}
        value={mySubjectIds}
        error={errors.mySubjectIds?.message}
        onChange={(ids) => setValue("mySubjectIds", ids, CHECKED)}
      />
      <SelectNative label="سال تحصیلی" error={errors.academicYear?.message} {...register("academicYear")}>
        {academicYearOptions().map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </SelectNative>
      <Button size="lg" type="submit" className="w-full">
        ادامه
      </Button>
      <SchoolClassroomChoice />
    </form>
  );
}
