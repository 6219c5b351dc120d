import { z } from "zod/mini";
import { parseLooseJson } from "@/ai/names/clean-reply";
import { readRosterNames, shieldForeignNamesFields, shieldForeignNamesList } from "@/ai/names/roster-names";
import { type BriefingContext, fitBriefing } from "@/ai/prompts/briefing";
import { withTeacherGender } from "@/ai/prompts/teacher-address";
import { AI_MAX_TOKENS } from "@/ai/request/ai-kinds";
import { type AiCallResult, callAi } from "@/ai/request/call-ai";
import { withClassroomGrade } from "@/ai/with-classroom-grade";
import type { DailyBriefing } from "./stored-briefing";

const MOST_POINTS = 4;

const text = z.catch(z.string(), "");
const briefingReply = z.object({
  greeting: text,
  points: z.catch(z.array(z.unknown()), []),
  focus: text,
});

export const dailyBriefingGenerator = {
  /** For the active classroom, unless another is given. */
  async generateBriefing(
    context: BriefingContext,
    classroomId?: string,
  ): Promise<AiCallResult<DailyBriefing>> {
    const { lessonsToday, lessonTopics, pendingHomework, strugglingStudents } = context;
    if (!lessonsToday && !lessonTopics.length && !pendingHomework && !strugglingStudents.length) {
      return { ok: false, error: "no_data" };
    }
    const { prompt } = fitBriefing(await withClassroomGrade(context));
    const request = {
      kind: "briefing",
      prompt: await withTeacherGender(prompt),
      maxTokens: AI_MAX_TOKENS.briefing,
      requiresSensitiveData: true,
    } as const;
    const names = await readRosterNames(classroomId);
    return callAi(request, (reply) => readBriefingReply(reply, names));
  },
};

function readBriefingReply(reply: string, names: string[] | undefined): DailyBriefing {
  const { points, ...sentences } = briefingReply.parse(parseLooseJson(reply));
  const { greeting, focus } = shieldForeignNamesFields(
    { greeting: sentences.greeting.trim(), focus: sentences.focus.trim() },
    names,
  );
  const texts = points.flatMap((point) => (typeof point === "string" && point.trim() ? [point.trim()] : []));
  const shown = shieldForeignNamesList(texts, names).slice(0, MOST_POINTS);
  if (!greeting && !shown.length) throw new Error("The briefing is empty.");
  return { greeting, points: shown, ...(focus && { focus }) };
}
