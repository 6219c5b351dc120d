import { cleanPlainText } from "@/ai/names/clean-reply";
import { shieldWithNames } from "@/ai/names/name-shield";
import { fitSubjectPerformance, type SubjectPerformanceContext } from "@/ai/prompts/subject-performance";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, callAi } from "@/ai/request/call-ai";
import type { StudentContext } from "@/ai/request/student-context";

export type SubjectPerformanceInput = Omit<SubjectPerformanceContext, "grade" | "examOverview">;

export const subjectPerformanceGenerator = {
  async generateDescription(
    input: SubjectPerformanceInput,
    { classroomId, grade, names }: Pick<StudentContext, "classroomId" | "grade" | "names">,
  ): Promise<AiCallResult<string>> {
    const hasQuestions = Object.values(input.questionDistribution).some((count) => count > 0);
    if (!hasQuestions && !input.examResults.length && !input.relevantNotes.length) {
      return { ok: false, error: "no_data" };
    }
    const { prompt } = fitSubjectPerformance({ ...input, grade });
    return callAi(
      {
        kind: "subjectPerformance",
        prompt: await withTeacherGender(prompt),
        maxTokens: AI_MAX_TOKENS.subjectPerformance,
        requiresSensitiveData: true,
        classroomId,
      },
      (reply) => {
        const text = shieldWithNames(cleanPlainText(reply), names);
        if (!text) throw new Error("empty response");
        return text;
      },
    );
  },
};
