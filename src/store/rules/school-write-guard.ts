const STUDENT_FIELDS = [
  "schoolLink",
  "schoolFile",
  "firstName",
  "lastName",
  "nationalCode",
  "parentName",
  "parentPhone",
  "parentPhoneOwner",
  "extraPhones",
  "birthdate",
  "updatedAt",
];
const CLASSROOM_FIELDS = [
  "schoolLink",
  "mySubjectIds",
  "name",
  "grade",
  "yearStart",
  "academicYear",
  "updatedAt",
];

export class SchoolWriteViolation extends Error {
  override readonly name = "SchoolWriteViolation";

  constructor(tableName: string, fields: readonly string[]) {
    super(`نوشتن مدرسه روی ${tableName}: «${fields.join("، ")}» حق تغییر ندارد (M0 §۳.۳)`);
  }
}

/** Stands before every write that the school causes: the rest of the record is the teacher's. Gives the changed fields. */
export function assertSchoolWrite(tableName: string, stored: object, wanted: object): string[] {
  const before = new Map<string, unknown>(Object.entries(stored));
  const after = new Map<string, unknown>(Object.entries(wanted));
  const changed = [...new Set([...before.keys(), ...after.keys()])].filter(
    (field) => JSON.stringify(before.get(field)) !== JSON.stringify(after.get(field)),
  );
  const allowed = tableName === "students" ? STUDENT_FIELDS : CLASSROOM_FIELDS;
  const refused = changed.filter((field) => !allowed.includes(field));
  if (refused.length) throw new SchoolWriteViolation(tableName, refused);
  return changed.filter((field) => field !== "updatedAt");
}
