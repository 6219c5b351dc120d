import type { StudentNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fullNameOf } from "@/store/rules/student-names";
import { localDayOf } from "./day-gaps";

/** All that was recorded of one student's behaviour. */
export interface BehaviorReportRow {
  studentId: string;
  studentName: string;
  positiveCount: number;
  negativeCount: number;
  /** General notes. */
  noteCount: number;
  totalEvents: number;
  lastEventDate: string | null;
  isActive: boolean;
}

/** A classroom's students, most negative points first, then by name. */
export async function getBehaviorReport(classroomId: string): Promise<BehaviorReportRow[]> {
  const [students, notes] = await Promise.all([
    repositories.student.getByClassroomId(classroomId),
    repositories.studentNote.getByClassroom(classroomId),
  ]);
  const notesOf = new Map<string, StudentNote[]>(students.map(({ id }) => [id, []]));
  for (const note of notes) notesOf.get(note.studentId)?.push(note);
  return students
    .map((student): BehaviorReportRow => {
      const own = notesOf.get(student.id) ?? [];
      const count = (type: StudentNote["type"]) => own.filter((note) => note.type === type).length;
      return {
        studentId: student.id,
        studentName: fullNameOf(student),
        positiveCount: count("positive"),
        negativeCount: count("negative"),
        noteCount: count("general"),
        totalEvents: own.length,
        lastEventDate: own.reduce<string | null>((latest, { date }) => {
          const day = localDayOf(date);
          return latest === null || day > latest ? day : latest;
        }, null),
        isActive: student.isActive,
      };
    })
    .sort((a, b) => b.negativeCount - a.negativeCount);
}
