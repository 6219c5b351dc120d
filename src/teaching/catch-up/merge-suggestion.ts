import { z } from "zod/mini";

const note = z.object({ type: z.string(), text: z.string() });

const step = z.object({
  duration: z.number(),
  title: z.string(),
  description: z.string(),
  notes: z.optional(z.array(note)),
});

export const mergeSuggestion = z.object({
  chapterNumber: z.number(),
  topicAId: z.string(),
  topicATitle: z.string(),
  topicBId: z.string(),
  topicBTitle: z.string(),
  rationale: z.string(),
  focusGuidance: z.string(),
  mergedPlan: z.object({
    topic: z.string(),
    specificObjectives: z.array(z.string()),
    teachingSteps: z.array(step),
    summary: z.string(),
    estimatedTime: z.number(),
  }),
});

/** Two topics that could be taught in one lesson, with a plan for it. */
export type MergeSuggestion = z.infer<typeof mergeSuggestion>;
