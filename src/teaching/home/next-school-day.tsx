import type { ReactNode } from "react";
import { lessonsFingerprint } from "@/lessons/day-lessons";
import { lessonTodayService, type NextSchoolDayPreview } from "@/lessons/lesson-today-service";
import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore, HOME_STORE_KEEP_ALIVE_MS } from "@/store/core/live-query-store";
import { NextSchoolDayCard } from "./next-school-day-card";

const nextSchoolDayStore = createLiveQueryStore<NextSchoolDayPreview | null>({
  fetch: lessonTodayService.getNextSchoolDayPreview,
  fallback: null,
  fingerprint: lessonsFingerprint,
  keepAliveMs: HOME_STORE_KEEP_ALIVE_MS,
});

interface NextSchoolDayProps {
  today: string;
  /** The way to its lessons. */
  lead: ReactNode;
  /** Stands there while the next day is being read. */
  waiting: ReactNode;
  /** Stands there where nothing is known of the next day. */
  otherwise: ReactNode;
}

/** What comes once the day is done. It reads the plans of all its lessons, so only then is it on the page. */
export function NextSchoolDay({ today, lead, waiting, otherwise }: NextSchoolDayProps) {
  const { data: preview, isLoading } = useLiveStore(nextSchoolDayStore, today);
  if (isLoading) return waiting;
  if (!preview || (!preview.lessons.length && !preview.occasions.length)) return otherwise;
  return (
    <>
      <NextSchoolDayCard data={preview} />
      {lead}
    </>
  );
}
