import { useId } from "react";
import { type UseFormRegister, useController, useFormState, useWatch } from "react-hook-form";
import { BottomSheetSelect } from "@/shell/controls/bottom-sheet-select";
import { cn } from "@/shell/controls/cn";
import { FieldError, FieldLabel, labelClass } from "@/shell/controls/field";
import { Fold } from "@/shell/controls/fold";
import { fieldClass } from "@/shell/controls/input";
import { TextField } from "@/shell/controls/text-field";
import { FAMILY_STATUS_OPTIONS } from "@/store/rules/identity-options";
import type { StudentFormControl, StudentFormInput } from "./student-form-schema";

interface FamilyStatusSectionProps {
  register: UseFormRegister<StudentFormInput>;
  control: StudentFormControl;
}

export function FamilyStatusSection({ register, control }: FamilyStatusSectionProps) {
  const { errors } = useFormState({ control, name: "familyStatus" });
  return (
    <Fold title="وضعیت خانوادگی (اختیاری)" hasError={!!errors.familyStatus}>
      <div className="grid gap-4">
        <LivingSituation control={control} />
        <TextField
          label="سرپرست اصلی (در صورت تفاوت با پدر/مادر)"
          placeholder="اختیاری"
          error={errors.familyStatus?.primaryGuardian?.message}
          {...register("familyStatus.primaryGuardian")}
        />
        <Notes register={register} error={errors.familyStatus?.notes?.message} />
      </div>
    </Fold>
  );
}

function LivingSituation({ control }: { control: StudentFormControl }) {
  const { field } = useController({ control, name: "familyStatus.parentsStatus" });
  const [guardian, notes] = useWatch({
    control,
    name: ["familyStatus.primaryGuardian", "familyStatus.notes"],
  });
  return (
    <div className="grid gap-1.5">
      <p className={labelClass}>وضعیت زندگی</p>
      <BottomSheetSelect
        title="وضعیت زندگی"
        placeholder="انتخاب نشده"
        options={FAMILY_STATUS_OPTIONS}
        value={field.value}
        onChange={field.onChange}
      />
      {!field.value && (guardian || notes) && (
        <p role="status" className="font-medium text-warning-foreground text-xs">
          تا وضعیت زندگی را انتخاب نکنی، سرپرست و یادداشت ذخیره نمی‌شوند.
        </p>
      )}
    </div>
  );
}

interface NotesProps {
  register: UseFormRegister<StudentFormInput>;
  error: string | undefined;
}

function Notes({ register, error }: NotesProps) {
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <FieldLabel htmlFor={id}>یادداشت</FieldLabel>
      <textarea
        id={id}
        rows={2}
        placeholder="اختیاری"
        aria-invalid={error ? true : undefined}
        aria-describedby={`${id}-error`}
        className={cn(fieldClass, "resize-none")}
        {...register("familyStatus.notes")}
      />
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </div>
  );
}
