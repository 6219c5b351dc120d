import { useState } from "react";
import { briefAiErrorMessage } from "@/ai/request/ai-error-texts";
import { getRemainingCallsToday } from "@/ai/request/daily-calls";
import { isStillToTeach } from "@/lessons/topic-queue";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Classroom, MergedSession } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { MergeSuggestion } from "./merge-suggestion";
import { remedialMergeService } from "./remedial-merge-service";
import { type RemedialSubjectStatus, remedialPlanService } from "./remedial-plan-service";
import { readSuggestions, writeSuggestions } from "./suggestions-of-the-day";

/** What is known of the pairs of one subject. */
type SuggestionsState =
  | { status: "idle" | "loading" | "not_configured" }
  | { status: "success"; suggestions: readonly MergeSuggestion[] }
  | { status: "error"; error: string };

type Place = Pick<Classroom, "id" | "grade">;

interface ConfirmedSession extends MergedSession {
  /** The lesson of its first topic will offer it. */
  isToCome: boolean;
}

export interface BehindSubject extends RemedialSubjectStatus {
  merges: ConfirmedSession[];
  suggestions: SuggestionsState;
}

/** The subjects that are behind, always as they are stored now, with what the model suggests for them. */
export function useRemedialPlan({ id, grade }: Place) {
  const statuses = useLiveQuery(readStatuses, [id, grade], { errorMessage: "خطا در بارگذاری درس‌ها" });
  const merges = useLiveQuery(readMerges, [id]);
  const [answers, setAnswers] = useState<Partial<Record<string, SuggestionsState>>>({});

  async function generateSuggestions(subject: RemedialSubjectStatus, isForced = false): Promise<void> {
    const show = (answer: SuggestionsState) =>
      setAnswers((current) => ({ ...current, [subject.subjectId]: answer }));
    show({ status: "loading" });
    const failure: SuggestionsState = { status: "error", error: "خطا" };
    show(await findSuggestions({ id, grade }, subject, isForced).catch(() => failure));
  }

  const subjects = statuses.data?.map(
    ({ stored, ...status }): BehindSubject => ({
      ...status,
      merges:
        merges.data?.sessions.filter((merge) => merge.sourceItems[0]?.subjectId === status.subjectId) ?? [],
      suggestions:
        withoutTaught(answers[status.subjectId], merges.data?.taughtIds) ??
        (stored ? { status: "success", suggestions: stored } : { status: "idle" }),
    }),
  );
  return {
    subjects,
    error: statuses.error,
    /** Read with every answer, for each may have cost one. */
    remainingCalls: getRemainingCallsToday(),
    generateSuggestions,
  };
}

/** Where time is short, today's suggestions are there at once. */
async function readStatuses(id: string, grade: number) {
  const statuses = await remedialPlanService.getSubjectStatuses(id);
  return Promise.all(
    statuses.map(async (status) => ({
      ...status,
      stored: status.needsCompression ? await readSuggestions({ id, grade }, status.subjectId) : undefined,
    })),
  );
}

async function readMerges(classroomId: string) {
  const [sessions, records] = await Promise.all([
    repositories.mergedSession.getActiveByClassroom(classroomId),
    repositories.lessonRecord.getTaught(classroomId),
  ]);
  const taughtIds = records.flatMap((record) => record.lessonContentIds);
  const taught = new Set(taughtIds);
  return {
    taughtIds,
    sessions: sessions.map(
      (session): ConfirmedSession => ({ ...session, isToCome: isStillToTeach(session, taught) }),
    ),
  };
}

/** While the page is open its topics may be taught on another device. Without a pair that still holds she can ask anew. */
function withoutTaught(
  answer: SuggestionsState | undefined,
  taughtIds: readonly string[] = [],
): SuggestionsState | undefined {
  if (answer?.status !== "success" || !answer.suggestions.length) return answer;
  const suggestions = answer.suggestions.filter(
    ({ topicAId, topicBId }) => !taughtIds.includes(topicAId) && !taughtIds.includes(topicBId),
  );
  return suggestions.length ? { status: "success", suggestions } : undefined;
}

async function findSuggestions(
  classroom: Place,
  { subjectId, subjectName, pendingCount, remainingSessions }: RemedialSubjectStatus,
  isForced: boolean,
): Promise<SuggestionsState> {
  const { id, grade } = classroom;
  const stored = isForced ? undefined : await readSuggestions(classroom, subjectId);
  if (stored) return { status: "success", suggestions: stored };

  const chapters = await remedialPlanService.getPendingTopicsByChapter(id, subjectId, grade);
  const input = { subjectName, grade, chapters, pendingCount, remainingSessions };
  // Without two topics in one chapter there is nothing to ask.
  const result = chapters.length
    ? await remedialMergeService.getMergeSuggestions(input, id)
    : { ok: true as const, data: [] };
  if (result.ok) {
    await writeSuggestions(classroom, subjectId, result.data);
    return { status: "success", suggestions: result.data };
  }
  if (result.error === "not_configured") return { status: "not_configured" };
  return { status: "error", error: briefAiErrorMessage(result.error, "خطا") };
}
