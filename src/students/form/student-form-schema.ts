import type { Control } from "react-hook-form";
import { z } from "zod/mini";
import type { ExtraPhone, FamilyStatus, ParentsStatus, PhoneOwner, SpecialNeed } from "@/store/core/records";
import { toLatinDigits } from "@/store/rules/digits";

export const PHONE_OWNER_OPTIONS: readonly { value: PhoneOwner; label: string }[] = [
  { value: "father", label: "پدر" },
  { value: "mother", label: "مادر" },
  { value: "student", label: "دانش‌آموز" },
];

export const MAX_EXTRA_PHONES = 2;

/** What the form hands to its page. A field left empty is there, as undefined: that is how a save clears it. */
export interface StudentFormValues {
  firstName: string;
  lastName: string;
  parentName: string | undefined;
  parentPhone: string | undefined;
  /** Absent exactly when `parentPhone` is. */
  parentPhoneOwner: PhoneOwner | undefined;
  extraPhones: ExtraPhone[];
  nationalCode: string | undefined;
  birthdate: string | undefined;
  specialNeeds: SpecialNeed[] | undefined;
  familyStatus: FamilyStatus | undefined;
}

/** The fields as they are typed. */
export type StudentFormInput = z.input<ReturnType<typeof studentFormSchema>>;

export type StudentFormControl = Control<StudentFormInput, unknown, StudentFormValues>;

/** The fields that the school holds. */
export interface SchoolLock {
  name: boolean;
  nationalCode: boolean;
}

/**
 * Numbers may be typed with any digits, and are stored with 0-9. What the school holds can't be mended here, so it never stops a save; neither do
 * owners, needs and living situations, which come from the form's own lists or from a newer version of the application.
 */
export function studentFormSchema(lock?: SchoolLock) {
  return z.pipe(formFields(lock), z.transform(finish));
}

function formFields(lock?: SchoolLock) {
  const phone = optionalNumber(/^09\d{9}$/, "شماره موبایل باید با ۰۹ شروع شده و ۱۱ رقم باشد");
  return z.object({
    firstName: nameText("نام باید حداقل ۲ کاراکتر باشد", "نام نباید بیشتر از ۵۰ کاراکتر باشد", lock?.name),
    lastName: nameText(
      "نام خانوادگی باید حداقل ۲ کاراکتر باشد",
      "نام خانوادگی نباید بیشتر از ۵۰ کاراکتر باشد",
      lock?.name,
    ),
    parentName: optionalText(/^.{0,100}$/s, "نام پدر نباید بیشتر از ۱۰۰ کاراکتر باشد"),
    parentPhone: phone,
    parentPhoneOwner: z.optional(owner),
    extraPhones: z
      .array(z.object({ owner, number: phone }))
      .check(z.maxLength(MAX_EXTRA_PHONES, "حداکثر دو شماره‌ی دیگر می‌توانی اضافه کنی")),
    nationalCode: optionalNumber(lock?.nationalCode ? /^/ : /^\d{10}$/, "کد ملی باید ۱۰ رقم باشد"),
    birthdate: optionalText(/^\d{4}-\d{2}-\d{2}$/, "تاریخ تولد درست نیست"),
    specialNeeds: z.optional(z.array(z.custom<SpecialNeed>(isText))),
    familyStatus: z.optional(familyStatus),
  });
}

const owner = z.custom<PhoneOwner>(isText);

/** A guardian and notes say nothing without a living situation. */
const familyStatus = z.pipe(
  z.pipe(
    z.object({
      parentsStatus: z.optional(z.custom<ParentsStatus | "">(isText)),
      primaryGuardian: z.optional(z.string()),
      notes: z.optional(z.string()),
    }),
    z.transform((status) => (status.parentsStatus ? status : undefined)),
  ),
  z.optional(
    z.object({
      parentsStatus: z.custom<ParentsStatus>(isText),
      primaryGuardian: optionalText(/^.{0,100}$/s, "نام سرپرست نباید بیشتر از ۱۰۰ کاراکتر باشد"),
      notes: optionalText(/^.{0,500}$/s, "یادداشت نباید بیشتر از ۵۰۰ کاراکتر باشد"),
    }),
  ),
);

function finish(values: z.output<ReturnType<typeof formFields>>): StudentFormValues {
  const { parentPhone, parentPhoneOwner = "father", extraPhones, specialNeeds, familyStatus } = values;
  return {
    ...values,
    parentPhoneOwner: parentPhone ? parentPhoneOwner : undefined,
    extraPhones: extraPhones.flatMap(({ owner, number }) => (number ? [{ owner, number }] : [])),
    specialNeeds: specialNeeds?.length ? specialNeeds : undefined,
    familyStatus,
  };
}

function nameText(tooShort: string, tooLong: string, isHeld = false) {
  return isHeld ? z.string() : z.string().check(z.minLength(2, tooShort), z.maxLength(50, tooLong));
}

/** An empty text counts as none. */
function optionalText(pattern: RegExp, message: string) {
  return z.pipe(
    z.optional(z.string().check(z.refine((text) => text === "" || pattern.test(text), message))),
    z.transform((text) => text || undefined),
  );
}

function optionalNumber(pattern: RegExp, message: string) {
  const inLatinDigits = z.pipe(
    z.optional(z.string()),
    z.transform((text) => text && toLatinDigits(text)),
  );
  return z.pipe(inLatinDigits, optionalText(pattern, message));
}

function isText(value: unknown): boolean {
  return typeof value === "string";
}
