import { zodResolver } from "@hookform/resolvers/zod";
import { useState } from "react";
import { useForm } from "react-hook-form";
import { z } from "zod/mini";
import { Button } from "@/shell/controls/button";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { TextField } from "@/shell/controls/text-field";
import { useFocusFirst } from "@/shell/controls/use-focus-first";
import type { Sex, Teacher } from "@/store/core/records";
import { TEACHER_GENDERS } from "@/store/rules/teacher-gender";
import { type OpenedTeacher, type TeacherFormValues, teacherValuesOf } from "./settings-service";

/** The name stays as typed. */
const teacherFormSchema = z.object({
  fullName: z
    .string()
    .check(
      z.minLength(3, "نام باید حداقل ۳ کاراکتر باشد"),
      z.maxLength(100, "نام نباید بیشتر از ۱۰۰ کاراکتر باشد"),
    ),
  sex: z.enum(["male", "female"], "جنسیت را انتخاب کن"),
});

export interface TeacherEdit {
  values: OpenedTeacher;
  /** What the form showed at first. */
  opened: OpenedTeacher;
}

interface TeacherInfoFormProps {
  teacher: Teacher;
  /** What an earlier save didn't store. */
  unsaved: TeacherEdit | undefined;
  isSaving: boolean;
  onSave: (values: TeacherFormValues, opened: OpenedTeacher) => void;
  onCancel: () => void;
}

export function TeacherInfoForm({ teacher, unsaved, isSaving, onSave, onCancel }: TeacherInfoFormProps) {
  const [opened] = useState(unsaved?.opened ?? teacherValuesOf(teacher));
  const { register, handleSubmit, setValue, watch, formState } = useForm<z.input<typeof teacherFormSchema>>({
    resolver: zodResolver(teacherFormSchema),
    defaultValues: unsaved?.values ?? opened,
  });
  const form = useFocusFirst<HTMLFormElement>();
  const { errors, isSubmitted } = formState;
  return (
    <form
      ref={form}
      noValidate
      className="grid gap-4 p-1"
      onSubmit={handleSubmit((values) => onSave(values, opened))}
    >
      <TextField
        {...register("fullName")}
        label="نام و نام خانوادگی"
        autoComplete="name"
        error={errors.fullName?.message}
      />
      <RadioChipGroup<Sex>
        label="جنسیت"
        options={TEACHER_GENDERS}
        value={watch("sex")}
        onChange={(sex) => setValue("sex", sex, { shouldValidate: isSubmitted })}
        error={errors.sex?.message}
      />
      <div className="grid grid-cols-2 gap-2">
        <Button type="submit" disabled={isSaving}>
          {isSaving ? "ذخیره..." : "ذخیره"}
        </Button>
        <Button variant="secondary" onClick={onCancel}>
          انصراف
        </Button>
      </div>
    </form>
  );
}
