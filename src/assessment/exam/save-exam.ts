import { db } from "@/store/core/db";
import type { ExamInput } from "@/store/repositories/exam-repository";
import { repositories } from "@/store/repositories/repositories";
import type { ExamResultInput } from "@/store/repositories/scored-records";

export type NewExamResult = Omit<ExamResultInput, "examId">;

/** Stores an exam with all its results or, after a refusal, nothing at all. Gives its id. */
export function saveExam(exam: ExamInput, results: readonly NewExamResult[]): Promise<string> {
  return db.transaction("rw", db.exams, db.examResults, async () => {
    const { id } = await repositories.exam.create(exam);
    await repositories.examResult.bulkSave(results.map((result) => ({ ...result, examId: id })));
    return id;
  });
}
