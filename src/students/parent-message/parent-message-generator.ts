import { cleanPlainText } from "@/ai/names/clean-reply";
import { readRosterNames, shieldForeignNames } from "@/ai/names/roster-names";
import { fitParentMessage, type ParentMessageInput } from "@/ai/prompts/parent-message";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, callAi } from "@/ai/request/call-ai";
import type { StudentContext } from "@/ai/request/student-context";
import { withClassroomGrade } from "@/ai/with-classroom-grade";

export const parentMessageGenerator = {
  /** For the active classroom, unless the student's own is given. */
  async generateMessage(
    input: ParentMessageInput,
    own?: Pick<StudentContext, "classroomId" | "grade" | "names">,
  ): Promise<AiCallResult<string>> {
    if (!hasFacts(input)) return { ok: false, error: "no_data" };
    const { prompt } = fitParentMessage(
      own ? { ...input, grade: own.grade } : await withClassroomGrade(input),
    );
    const names = own?.names ?? (await readRosterNames());
    return callAi(
      {
        kind: "parentMessage",
        prompt: await withTeacherGender(prompt),
        maxTokens: AI_MAX_TOKENS.parentMessage,
        requiresSensitiveData: true,
        ...(own && { classroomId: own.classroomId }),
      },
      (reply) => {
        const message = shieldForeignNames(cleanPlainText(reply), names);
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
