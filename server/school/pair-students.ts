import type { OwnStudent } from "./own-students";

interface SchoolStudent {
  id: string;
  codeTrace: string | null;
  /** Under which the teacher has had her before. */
  personId: string | undefined;
}

interface Pair {
  orgStudentId: string;
  studentRecordId: string;
  method: "person" | "bidx";
}

/** Which students of the school are surely in the teacher's classroom, and which could be several of hers. */
export function pairStudents(students: readonly SchoolStudent[], own: readonly OwnStudent[]) {
  const pairs: Pair[] = [];
  const ambiguous: string[] = [];

  /** Gives the students that match none. */
  function pairBy(
    method: Pair["method"],
    open: readonly SchoolStudent[],
    isSame: (student: SchoolStudent, row: OwnStudent) => boolean,
  ) {
    const taken = new Set(pairs.map(({ studentRecordId }) => studentRecordId));
    return open.filter((student) => {
      const [row, other] = own.filter((row) => !taken.has(row.id) && isSame(student, row));
      if (other) ambiguous.push(student.id);
      else if (row) pairs.push({ orgStudentId: student.id, studentRecordId: row.id, method });
      return !row;
    });
  }
  const unknown = pairBy(
    "person",
    students,
    (student, row) => row.orgStudentId === student.id || row.personId === student.personId,
  );
  pairBy("bidx", unknown, (student, row) => !!row.codeTrace && row.codeTrace === student.codeTrace);
  return { pairs, ambiguous };
}
