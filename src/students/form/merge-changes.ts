import type { Student } from "@/store/core/records";
import type { StudentFormValues } from "./student-form-schema";

/** The numbers go together with their owners: a mix of two versions could name one owner twice. */
const PHONES = ["parentPhone", "parentPhoneOwner", "extraPhones"] as const;

/** What the teacher has changed since the form was opened, on top of the student as stored by now. */
export function mergeChanges(values: StudentFormValues, opened: Student, stored: Student): StudentFormValues {
  const before = formValuesOf(opened);
  const now = formValuesOf(stored);
  const isChanged = (...fields: (keyof StudentFormValues)[]) =>
    fields.some((field) => JSON.stringify(values[field]) !== JSON.stringify(before[field]));
  const pick = <Field extends keyof StudentFormValues>(field: Field): StudentFormValues[Field] =>
    (isChanged(field) ? values : now)[field];
  const phones = isChanged(...PHONES) ? values : now;
  return {
    firstName: pick("firstName"),
    lastName: pick("lastName"),
    parentName: pick("parentName"),
    parentPhone: phones.parentPhone,
    parentPhoneOwner: phones.parentPhoneOwner,
    extraPhones: phones.extraPhones,
    nationalCode: pick("nationalCode"),
    birthdate: pick("birthdate"),
    specialNeeds: pick("specialNeeds"),
    familyStatus: pick("familyStatus"),
  };
}

/** What the form hands over of a student whom nobody has changed. */
function formValuesOf(student: Student): StudentFormValues {
  const { parentPhone, parentPhoneOwner = "father", extraPhones = [], specialNeeds, familyStatus } = student;
  return {
    firstName: student.firstName,
    lastName: student.lastName,
    parentName: student.parentName || undefined,
    parentPhone: parentPhone || undefined,
    parentPhoneOwner: parentPhone ? parentPhoneOwner : undefined,
    extraPhones: extraPhones.map(({ owner, number }) => ({ owner, number })),
    nationalCode: student.nationalCode || undefined,
    birthdate: student.birthdate || undefined,
    specialNeeds: specialNeeds?.length ? specialNeeds : undefined,
    familyStatus: familyStatus && {
      parentsStatus: familyStatus.parentsStatus,
      primaryGuardian: familyStatus.primaryGuardian || undefined,
      notes: familyStatus.notes || undefined,
    },
  };
}
