import type { Student } from "@/store/core/records";
import type { StudentFormValues } from "./student-form-schema";

/** What the form hands over of a student whom nobody has changed. */
export function formValuesOf(student: Student): StudentFormValues {
  const { parentPhone, parentPhoneOwner = "father", extraPhones, specialNeeds, familyStatus } = student;
  return {
    firstName: student.firstName,
    lastName: student.lastName,
    parentName: student.parentName || undefined,
    parentPhone: parentPhone || undefined,
    parentPhoneOwner: parentPhone ? parentPhoneOwner : undefined,
    extraPhones: (extraPhones ?? []).map(({ owner, number }) => ({ owner, number })),
    nationalCode: student.nationalCode || undefined,
    birthdate: student.birthdate || undefined,
    specialNeeds: specialNeeds?.length ? specialNeeds : undefined,
    familyStatus: familyStatus
      ? {
          parentsStatus: familyStatus.parentsStatus,
          primaryGuardian: familyStatus.primaryGuardian || undefined,
          notes: familyStatus.notes || undefined,
        }
      : undefined,
  };
}
