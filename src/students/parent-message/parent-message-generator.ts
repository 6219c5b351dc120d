import { cleanPlainText } from "@/ai/names/clean-reply";
import { shieldWithNames } from "@/ai/names/name-shield";
import { fitParentMessage, type ParentMessageInput } from "@/ai/prompts/parent-message";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, callAi } from "@/ai/request/call-ai";
import type { StudentContext } from "@/ai/request/student-context";

export const parentMessageGenerator = {
  async generateMessage(
    input: ParentMessageInput,
    { classroomId, grade, names }: Pick<StudentContext, "classroomId" | "grade" | "names">,
  ): Promise<AiCallResult<string>> {
    if (!hasFacts(input)) return { ok: false, error: "no_data" };
    const { prompt } = fitParentMessage({ ...input, grade });
    return callAi(
      {
        kind: "parentMessage",
        prompt: await withTeacherGender(prompt),
        maxTokens: AI_MAX_TOKENS.parentMessage,
        requiresSensitiveData: true,
        classroomId,
      },
      (reply) => {
        const message = shieldWithNames(cleanPlainText(reply), names);
        if (!message) throw new Error("Nothing is left of the message.");
        return message;
      },
    );
  },
};

/** Without them the model would invent some. */
function hasFacts(input: ParentMessageInput): boolean {
  if (!input.studentFirstName.trim()) return false;
  switch (input.messageType) {
    case "homework":
      return !!input.homeworkTitle?.trim();
    case "absence":
      return input.attendanceIssue !== undefined;
    case "behavior":
      return !!(input.positiveCount || input.negativeCount || input.behaviorHighlights?.length);
    case "progress":
      return !!(input.questionSummary?.trim() || input.examSummary?.trim());
  }
}
