import { z } from "zod/mini";
import { parseLooseJson } from "@/ai/names/clean-reply";
import { shieldForeignNamesFields, shieldForeignNamesList } from "@/ai/names/roster-names";
import type { RemedialMergeChapter } from "@/ai/prompts/remedial-merge";
import type { MergedPlanStep } from "@/store/core/records";
import type { MergeSuggestion } from "./merge-suggestion";

const MOST_READ = 5;
const MOST_SHOWN = 3;
const STEP_MINUTES = 15;
const SESSION_MINUTES = 90;

const text = z.catch(z.string(), "");
const list = z.catch(z.array(z.unknown()), []);
const minutes = (otherwise: number) => z.catch(z.number().check(z.positive()), otherwise);

const replyNote = z.object({ type: z.catch(z.string(), "sessionNote"), text });
const replyStep = z.object({
  title: z.string(),
  description: z.string(),
  duration: minutes(STEP_MINUTES),
  notes: list,
});
const replyEntry = z.object({
  topicAId: z.string(),
  topicBId: z.string(),
  rationale: text,
  focusGuidance: text,
  mergedPlan: z.object({
    topic: text,
    specificObjectives: z.array(z.unknown()),
    teachingSteps: list,
    summary: text,
    estimatedTime: minutes(SESSION_MINUTES),
  }),
});

/**
 * Reads the pairs that a model has found among the topics of these chapters, for a class with these names. Throws where
 * it can't be understood.
 */
export function readMergeReply(
  reply: string,
  chapters: readonly RemedialMergeChapter[],
  names?: string[],
): MergeSuggestion[] {
  const entries = parseLooseJson(reply);
  if (!Array.isArray(entries)) throw new Error("merge response is not an array");
  const suggestions = entries
    .slice(0, MOST_READ)
    .flatMap((entry) => readEntry(entry, chapters, names))
    .filter((pair, place, pairs) => pairs.findIndex((other) => isSamePair(other, pair)) === place);
  if (entries.length && !suggestions.length) throw new Error("no valid merge suggestions in response");
  return suggestions.slice(0, MOST_SHOWN);
}

function isSamePair(a: MergeSuggestion, b: MergeSuggestion): boolean {
  return a.topicAId === b.topicAId && a.topicBId === b.topicBId;
}

/** Models invent ids and turn pairs round, and the lesson page finds a pair by its first topic: the window knows the order. */
function readEntry(
  entry: unknown,
  chapters: readonly RemedialMergeChapter[],
  names: string[] | undefined,
): MergeSuggestion[] {
  const { success, data } = replyEntry.safeParse(entry);
  if (!success) return [];
  const ids = [data.topicAId, data.topicBId];
  const [first, second] = chapters
    .flatMap(({ chapterNumber, topics }) => topics.map((topic) => ({ chapterNumber, ...topic })))
    .filter((topic) => ids.includes(topic.id));
  if (!first || !second) return [];

  const { rationale, focusGuidance, mergedPlan } = data;
  const { topic, summary } = shieldForeignNamesFields(
    { topic: mergedPlan.topic, summary: mergedPlan.summary },
    names,
  );
  return [
    {
      chapterNumber: first.chapterNumber,
      topicAId: first.id,
      topicATitle: first.title,
      topicBId: second.id,
      topicBTitle: second.title,
      ...shieldForeignNamesFields({ rationale, focusGuidance }, names),
      mergedPlan: {
        topic: topic.trim() || `${first.title} + ${second.title}`,
        specificObjectives: shieldForeignNamesList(
          mergedPlan.specificObjectives.filter((objective) => typeof objective === "string"),
          names,
        ),
        teachingSteps: mergedPlan.teachingSteps.flatMap(readStep),
        summary,
        estimatedTime: mergedPlan.estimatedTime,
      },
    },
  ];
}

function readStep(step: unknown): MergedPlanStep[] {
  const { success, data } = replyStep.safeParse(step);
  if (!success || !data.description.trim()) return [];
  const notes = data.notes.flatMap((note) => {
    const read = replyNote.safeParse(note);
    return read.success && read.data.text.trim() ? [{ ...read.data, text: read.data.text.trim() }] : [];
  });
  const { duration, title, description } = data;
  return [
    {
      duration,
      title: title.trim(),
      description: description.trim(),
      ...(data.notes.length > 0 && { notes }),
    },
  ];
}
