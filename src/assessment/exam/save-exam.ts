import { db } from "@/store/core/db";
import type { ExamInput } from "@/store/repositories/exam-repository";
import { repositories } from "@/store/repositories/repositories";
import type { ExamResultInput } from "@/store/repositories/scored-records";

export type NewExamResult = Omit<ExamResultInput, "examId">;

/**
 * Stores an exam with all its results or, after a refusal, nothing at all. Gives its id.
 * It takes the place of the exam `replacedId`, whose marks changed while it was being stored.
 */
export function saveExam(
  exam: ExamInput,
  results: readonly NewExamResult[],
  replacedId?: string,
): Promise<string> {
  return db.transaction("rw", db.exams, db.examResults, async () => {
    if (replacedId) {
      const replaced = await repositories.examResult.getByExam(replacedId);
      await Promise.all(replaced.map((result) => repositories.examResult.delete(result.id)));
      await repositories.exam.delete(replacedId);
    }
    const { id } = await repositories.exam.create(exam);
    await repositories.examResult.bulkSave(results.map((result) => ({ ...result, examId: id })));
    return id;
  });
}
