import { useMemo } from "react";
import { readDayFlags } from "@/lessons/day-flags";
import { lessonsFingerprint, readClassState } from "@/lessons/day-lessons";
import { readShownDay, teachingTodayOf } from "@/lessons/lesson-today-service";
import { errorSentence } from "@/shell/error-sentence";
import { useLiveQuery } from "@/shell/use-live-query";
import { useToday } from "@/shell/use-today";
import { HOME_STORE_KEEP_ALIVE_MS } from "@/store/core/live-query-store";
import type { Classroom } from "@/store/core/records";
import { readTeachingReview } from "./teaching-review";

const LOADING = {
  errorMessage: (error: unknown) => errorSentence(error, "خطا در بارگذاری طرح‌های درس امروز"),
  fingerprint: lessonsFingerprint,
  keepAliveMs: HOME_STORE_KEEP_ALIVE_MS,
};

const LOADING_RECORDS = {
  errorMessage: "خطا در بارگذاری اطلاعات",
  keepAliveMs: HOME_STORE_KEEP_ALIVE_MS,
};

/**
 * The lessons of the day and what was recorded of them. The plans are long: a recorded lesson reads only the state of
 * the class anew.
 */
export function useTeachingDay({ id, grade, academicYear, rotationAnchor }: Classroom, isHeld = false) {
  const today = useToday(isHeld);
  const flags = useLiveQuery(readDayFlags, [id, today], LOADING);
  const isEnded = flags.data?.isEnded;
  const shown = useLiveQuery(readDay, [id, grade, academicYear, rotationAnchor, today, isEnded], LOADING);
  const state = useLiveQuery(readClassState, [id], LOADING);
  const records = useLiveQuery(readTeachingReview, [id, today], LOADING_RECORDS);
  const hasAlerts = flags.data?.progressAlertsEnabled ?? true;
  const day = useMemo(
    () => shown.data && state.data && teachingTodayOf(shown.data, state.data, hasAlerts),
    [shown.data, state.data, hasAlerts],
  );
  return { day, error: flags.error ?? shown.error ?? state.error, records };
}

/** Waits for the flags of the day, which are read on their own. */
async function readDay(
  id: string,
  grade: number,
  academicYear: string,
  rotationAnchor: string | undefined,
  today: string,
  isEnded: boolean | undefined,
) {
  if (isEnded === undefined) return undefined;
  return readShownDay({ id, grade, academicYear, rotationAnchor }, today, isEnded);
}

/** Keeps the day read for the screen that comes next, and shows nothing. */
export function TeachingDayReads({ classroom }: { classroom: Classroom }) {
  useTeachingDay(classroom);
  return null;
}
