import { zodResolver } from "@hookform/resolvers/zod";
import { useEffect, useState } from "react";
import { useForm } from "react-hook-form";
import { z } from "zod/mini";
import { teacherInfoTitleFa } from "@/roster/teacher-noun";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { SettingsSection } from "@/shell/controls/settings-section";
import { TextField } from "@/shell/controls/text-field";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import type { Sex, Teacher } from "@/store/core/records";
import { TEACHER_GENDERS, teacherGender, teacherGenderLabel } from "@/store/rules/teacher-gender";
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

interface TeacherInfoSectionProps {
  teacher: Teacher;
  grade: number | undefined;
  isSaving: boolean;
  /** Gives false when nothing was stored. */
  onSave: (values: TeacherFormValues, opened: OpenedTeacher) => Promise<boolean>;
}

interface TeacherEdit {
  values: OpenedTeacher;
  /** What the form showed at first. */
  opened: OpenedTeacher;
}

export function TeacherInfoSection({ teacher, grade, isSaving, onSave }: TeacherInfoSectionProps) {
  const [isEditing, setEditing] = useState(false);
  /** What she changed, until it is stored: after a refused save she goes on from there. */
  const [unsaved, setUnsaved] = useState<TeacherEdit>();
  const editButton = useFocusBack(isEditing);
  const gender = teacherGender(teacher);
  const title = teacherInfoTitleFa(grade);
  usePendingWork(isEditing, "teacher-info-edit", `ویرایش ${title}`);

  async function save(values: TeacherFormValues, opened: OpenedTeacher) {
    setUnsaved({ values, opened });
    setEditing(false);
    if (await onSave(values, opened)) setUnsaved(undefined);
  }

  return (
    <SettingsSection title={title}>
      {isEditing ? (
        <TeacherInfoForm
          teacher={teacher}
          unsaved={unsaved}
          isSaving={isSaving}
          onSave={save}
          onCancel={() => {
            setUnsaved(undefined);
            setEditing(false);
          }}
        />
      ) : (
        <div className="flex items-center gap-3 ps-1">
          <p className="grid min-w-0 flex-1">
            <b className="wrap-anywhere font-semibold">{teacher.fullName}</b>
            <span className="text-muted-foreground text-sm">
              {teacherGenderLabel(gender) ?? "جنسیت را هنوز انتخاب نکرده‌ای"}
            </span>
          </p>
          <Button ref={editButton} variant="quiet" size="sm" onClick={() => setEditing(true)}>
            ویرایش
          </Button>
        </div>
      )}
    </SettingsSection>
  );
}

interface TeacherInfoFormProps {
  teacher: Teacher;
  /** What an earlier save didn't store. */
  unsaved: TeacherEdit | undefined;
  isSaving: boolean;
  onSave: (values: TeacherFormValues, opened: OpenedTeacher) => void;
  onCancel: () => void;
}

function TeacherInfoForm({ teacher, unsaved, isSaving, onSave, onCancel }: TeacherInfoFormProps) {
  const [opened] = useState(unsaved?.opened ?? teacherValuesOf(teacher));
  const { register, handleSubmit, setFocus, setValue, watch, formState } = useForm<
    z.input<typeof teacherFormSchema>
  >({
    resolver: zodResolver(teacherFormSchema),
    defaultValues: unsaved?.values ?? opened,
  });
  useEffect(() => setFocus("fullName"), [setFocus]);
  const { errors, isSubmitted } = formState;
  return (
    <form noValidate className="grid gap-4 p-1" onSubmit={handleSubmit((values) => onSave(values, opened))}>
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
