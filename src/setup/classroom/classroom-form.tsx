import { zodResolver } from "@hookform/resolvers/zod";
import { Shuffle } from "lucide-react";
import { useId } from "react";
import { useForm } from "react-hook-form";
import { type ClassroomFormValues, classroomSchema } from "@/shell/classroom/classroom-schema";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { FieldError, FieldLabel } from "@/shell/controls/field";
import { Input } from "@/shell/controls/input";
import { getCurrentAcademicYear } from "@/store/rules/academic-years";
import { branchOf } from "@/store/rules/classrooms";
import { DEFAULT_CLASSROOM_NAMES, randomClassroomName } from "./class-names";
import { ClassroomFields } from "./classroom-fields";
import { SchoolClassroomChoice } from "./school-classroom-choice";

export function ClassroomForm() {
  const { goOn } = useOnboardingWay();
  const id = useId();
  const draft = useOnboardingStore((store) => store.classroom);
  const setClassroom = useOnboardingStore((store) => store.setClassroom);
  const form = useForm<ClassroomFormValues>({
    resolver: zodResolver(classroomSchema),
    defaultValues: {
      name: draft?.name ?? randomClassroomName(),
      grade: draft?.grade ?? 0,
      academicYear: draft?.academicYear ?? getCurrentAcademicYear(),
      branch: draft?.branch,
      mySubjectIds: draft?.mySubjectIds,
    },
  });
  const { register, handleSubmit, setValue, getValues, formState } = form;
  const { errors } = formState;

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
            onClick={() => setValue("name", randomClassroomName(getValues("name")), { shouldValidate: true })}
          >
            <Shuffle />
          </Button>
        </div>
        {errors.name && <FieldError id={`${id}-error`}>{errors.name.message}</FieldError>}
      </div>
      <ClassroomFields form={form} />
      <Button size="lg" type="submit" className="w-full">
        ادامه
      </Button>
      <SchoolClassroomChoice />
    </form>
  );
}
