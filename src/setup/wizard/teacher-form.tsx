import { zodResolver } from "@hookform/resolvers/zod";
import { useForm } from "react-hook-form";
import type { z } from "zod/mini";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { teacherSchema } from "@/shell/classroom/teacher-schema";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { TextField } from "@/shell/controls/text-field";
import type { Sex } from "@/store/core/records";
import { TEACHER_GENDERS, teacherGender } from "@/store/rules/teacher-gender";

export function TeacherForm() {
  const { goOn } = useOnboardingWay();
  const draft = useOnboardingStore((store) => store.teacher);
  const setTeacher = useOnboardingStore((store) => store.setTeacher);
  const { register, handleSubmit, setValue, watch, formState } = useForm<z.input<typeof teacherSchema>>({
    resolver: zodResolver(teacherSchema),
    defaultValues: { fullName: draft?.fullName ?? "", sex: teacherGender(draft) },
  });
  const { fullName: nameError, sex: sexError } = formState.errors;

  return (
    <form
      noValidate
      className="flex flex-1 flex-col gap-5"
      onSubmit={handleSubmit(({ fullName, sex }) => {
        setTeacher({ fullName, sex, sexConfirmed: true });
        goOn("/onboarding/classroom");
      })}
    >
      <TextField
        {...register("fullName")}
        label="نام و نام خانوادگی"
        autoComplete="name"
        error={nameError?.message}
      />
      <RadioChipGroup<Sex>
        label="جنسیت"
        options={TEACHER_GENDERS}
        value={watch("sex")}
        onChange={(sex) => setValue("sex", sex, { shouldValidate: true })}
        error={sexError?.message}
      />
      <Button size="lg" type="submit" className="mt-auto w-full">
        ادامه
      </Button>
    </form>
  );
}
