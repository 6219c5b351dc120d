import { repositories } from "@/store/repositories/repositories";

interface AssessmentRecord {
  studentId: string;
  /** The day of the question or of the exam, not the day on which its result was entered. */
  date: string;
  subjectId: string;
}

/** Every classroom question and every exam result of a classroom, in one subject or in all. */
export async function gatherAssessmentRecords(
  classroomId: string,
  subjectId?: string,
): Promise<AssessmentRecord[]> {
  const { classroomQuestion, exam } = repositories;
  const [questions, allExams] = await Promise.all([
    subjectId
      ? classroomQuestion.getBySubject(classroomId, subjectId)
      : classroomQuestion.getByClassroomId(classroomId),
    exam.getByClassroom(classroomId),
  ]);
  const exams = subjectId ? allExams.filter((row) => row.subjectId === subjectId) : allExams;
  const results = await repositories.examResult.getByExams(exams.map(({ id }) => id));
  const examOf = new Map(exams.map((exam) => [exam.id, exam]));
  return [
    ...questions.map(({ studentId, date, subjectId }) => ({ studentId, date, subjectId })),
    ...results.flatMap(({ examId, studentId }) => {
      const exam = examOf.get(examId);
      return exam ? [{ studentId, date: exam.date, subjectId: exam.subjectId }] : [];
    }),
  ];
}

/** The day of each student's latest assessment, in one subject or in any. */
export function buildLastAssessedMap(
  records: readonly AssessmentRecord[],
  subjectId?: string,
): Map<string, string> {
  const latest = new Map<string, string>();
  for (const record of records) {
    if (subjectId && record.subjectId !== subjectId) continue;
    if (record.date > (latest.get(record.studentId) ?? "")) latest.set(record.studentId, record.date);
  }
  return latest;
}

export async function getLastAssessedMap(
  classroomId: string,
  subjectId?: string,
): Promise<Map<string, string>> {
  return buildLastAssessedMap(await gatherAssessmentRecords(classroomId, subjectId));
}
