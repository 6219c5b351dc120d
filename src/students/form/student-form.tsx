import { zodResolver } from "@hookform/resolvers/zod";
import { useEffect, useRef } from "react";
import { useController, useForm, useWatch } from "react-hook-form";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import { SaveBar } from "@/shell/controls/save-bar";
import { TextField } from "@/shell/controls/text-field";
import { useToday } from "@/shell/use-today";
import type { SchoolFile } from "@/store/core/records";
import { hasInvalidNationalCodeChecksum } from "@/store/rules/national-code";
import { ContactNumbersField } from "./contact-numbers-field";
import { FamilyStatusSection } from "./family-status-section";
import { SchoolFileLines } from "./school-file-lines";
import { SpecialNeedsSection } from "./special-needs-section";
import {
  PHONE_OWNER_OPTIONS,
  type SchoolLock,
  type StudentFormControl,
  type StudentFormInput,
  type StudentFormValues,
  studentFormSchema,
} from "./student-form-schema";

interface StudentFormProps {
  /** Read once, when the form is first shown. */
  defaultValues?: Partial<StudentFormInput>;
  isLoading: boolean;
  submitLabel?: string;
  /** Leaves out what the school has registered, the special needs and the family status. */
  hideFileFields?: boolean;
  schoolLock?: SchoolLock;
  schoolFile?: SchoolFile;
  onSubmit: (values: StudentFormValues) => unknown;
}

/** Checks what the teacher types and hands it on; storing it is the page's work. */
export function StudentForm({
  defaultValues,
  isLoading,
  submitLabel = "ذخیره",
  hideFileFields = false,
  schoolLock,
  schoolFile,
  onSubmit,
}: StudentFormProps) {
  const element = useRef<HTMLFormElement>(null);
  const { register, control, handleSubmit, formState } = useForm<
    StudentFormInput,
    unknown,
    StudentFormValues
  >({
    resolver: zodResolver(studentFormSchema(schoolLock)),
    defaultValues: startingValues(defaultValues),
    shouldFocusError: false,
  });
  const { errors, isDirty, submitCount } = formState;
  usePendingWork(isDirty, "student-form", "اطلاعات دانش‌آموز");

  // The first on the screen, in a section that has only opened for it too.
  useEffect(() => {
    if (submitCount) element.current?.querySelector<HTMLElement>("[aria-invalid=true]")?.focus();
  }, [submitCount]);

  return (
    <form
      ref={element}
      noValidate
      className="grid grid-cols-[minmax(0,1fr)] items-start gap-x-6 gap-y-5 lg:grid-cols-[repeat(2,minmax(0,1fr))]"
      onSubmit={handleSubmit(async (values) => {
        await onSubmit(values);
      })}
    >
      <TextField
        label="نام"
        required
        placeholder="مثال: زهرا"
        readOnly={schoolLock?.name}
        data-school-locked={schoolLock?.name || undefined}
        error={errors.firstName?.message}
        hint={schoolLock?.name && <LockNote />}
        {...register("firstName")}
      />
      <TextField
        label="نام خانوادگی"
        required
        placeholder="مثال: محمدی"
        readOnly={schoolLock?.name}
        error={errors.lastName?.message}
        {...register("lastName")}
      />
      <TextField
        label="نام پدر"
        placeholder="اختیاری"
        error={errors.parentName?.message}
        {...register("parentName")}
      />
      <ContactNumbersField control={control} register={register} />
      <TextField
        label="کد ملی"
        dir="ltr"
        // The telephone's keys write 0-9 in every language.
        inputMode="tel"
        maxLength={10}
        placeholder="اختیاری"
        readOnly={schoolLock?.nationalCode}
        data-school-locked={schoolLock?.nationalCode || undefined}
        error={errors.nationalCode?.message}
        hint={
          <>
            {schoolLock?.nationalCode && <LockNote />}
            <NationalCodeWarning control={control} />
          </>
        }
        {...register("nationalCode")}
      />
      <Birthdate control={control} />
      {!hideFileFields && (
        <>
          {schoolFile && <SchoolFileLines file={schoolFile} />}
          <SpecialNeedsSection register={register} />
          <FamilyStatusSection register={register} control={control} />
        </>
      )}
      <SaveBar className="col-span-full lg:before:inset-x-0">
        <Button type="submit" size="lg" busy={isLoading} className="w-full">
          {isLoading ? "در حال ذخیره..." : submitLabel}
        </Button>
      </SaveBar>
    </form>
  );
}

function startingValues(given: Partial<StudentFormInput> = {}): StudentFormInput {
  const { familyStatus } = given;
  const extraPhones = given.extraPhones ?? [];
  // Without a main number its owner isn't stored, and another number may be the father's.
  const free = PHONE_OWNER_OPTIONS.find(({ value }) => extraPhones.every(({ owner }) => owner !== value));
  return {
    firstName: given.firstName ?? "",
    lastName: given.lastName ?? "",
    parentName: given.parentName ?? "",
    parentPhone: given.parentPhone ?? "",
    parentPhoneOwner: given.parentPhoneOwner ?? free?.value,
    extraPhones,
    nationalCode: given.nationalCode ?? "",
    birthdate: given.birthdate ?? "",
    specialNeeds: given.specialNeeds ?? [],
    familyStatus: {
      parentsStatus: familyStatus?.parentsStatus ?? "",
      primaryGuardian: familyStatus?.primaryGuardian ?? "",
      notes: familyStatus?.notes ?? "",
    },
  };
}

function LockNote() {
  return <p className="text-muted-foreground text-xs">از فهرست مدرسه؛ فقط‌خواندنی (اصلاحش با مدرسه است)</p>;
}

/** Follows the typing, and never stands in the way of a save. */
function NationalCodeWarning({ control }: { control: StudentFormControl }) {
  const code = useWatch({ control, name: "nationalCode" });
  return (
    hasInvalidNationalCodeChecksum(code) && (
      <p role="status" className="font-medium text-warning-foreground text-xs">
        این کد ملی معتبر به نظر نمی‌رسد؛ دوباره نگاه کن
      </p>
    )
  );
}

function Birthdate({ control }: { control: StudentFormControl }) {
  const { field, fieldState } = useController({ control, name: "birthdate" });
  return (
    <PersianDatePicker
      label="تاریخ تولد"
      placeholder="انتخاب نشده"
      yearSelect
      max={useToday()}
      value={field.value ?? ""}
      onChange={field.onChange}
      error={fieldState.error?.message}
    />
  );
}
