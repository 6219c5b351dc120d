import type { LocalDatabase } from "@/store/core/db";
import { isLive, now } from "@/store/core/ids";
import type { Student } from "@/store/core/records";
import { bulkPutStamped } from "@/store/core/stamped-writes";
import { markArchiveMaintenanceTransaction } from "@/store/core/write-guards";
import { isNationalCodeCopy, isRawShamsiBirthdate, parseBirthdateCell } from "@/store/rules/student-identity";

/** What early versions stored wrongly. Each gives the same row back when there is nothing to repair. */
type Repair = (student: Student) => Student;

const dropNationalCodeCopy: Repair = (student) =>
  isNationalCodeCopy(student.studentNumber, student.nationalCode)
    ? { ...student, studentNumber: undefined }
    : student;

const convertShamsiBirthdate: Repair = (student) => {
  const { birthdate } = student;
  return typeof birthdate === "string" && isRawShamsiBirthdate(birthdate)
    ? { ...student, birthdate: parseBirthdateCell(birthdate) }
    : student;
};

export function repairNationalCodeCopies(db: LocalDatabase): Promise<{ repaired: number }> {
  return repair(db, dropNationalCodeCopy);
}

export function repairShamsiBirthdates(db: LocalDatabase): Promise<{ repaired: number }> {
  return repair(db, convertShamsiBirthdate);
}

/** Both repairs with one read of the table, for the start. */
export function repairStudents(db: LocalDatabase): Promise<{ repaired: number }> {
  return repair(db, (student) => convertShamsiBirthdate(dropNationalCodeCopy(student)));
}

function repair(db: LocalDatabase, mend: Repair): Promise<{ repaired: number }> {
  return db.transaction("rw", db.students, async () => {
    // Students of earlier school years are repaired too.
    markArchiveMaintenanceTransaction();
    const students = await db.students.toArray();
    const broken = students.filter((student) => isLive(student) && mend(student) !== student);
    const time = now();
    if (broken.length) {
      await bulkPutStamped(db.students, broken, (student) => ({ ...mend(student), updatedAt: time }));
    }
    return { repaired: broken.length };
  });
}
