import { useEffect, useMemo, useState } from "react";
import { readDayFlags } from "@/lessons/day-flags";
import { errorSentence } from "@/shell/error-sentence";
import { readAhead, useLiveQuery } from "@/shell/use-live-query";
import { HOME_STORE_KEEP_ALIVE_MS } from "@/store/core/live-query-store";
import type { Classroom } from "@/store/core/records";
import { getTodayString } from "@/store/rules/dates";
import { readClassAhead } from "./day-strips";
import { composeHomeDay, getTeacherName, readHomeAttendance, readHomeLessons } from "./home-today";
import type { HomeAlert, HomeAttendance, HomeDayData } from "./home-today-data";
import { fetchRemindersAhead } from "./reminders-ahead";

const LOADING = {
  errorMessage: (error: unknown) => errorSentence(error, "خطا در بارگذاری اطلاعات امروز"),
  keepAliveMs: HOME_STORE_KEEP_ALIVE_MS,
};

const NAMING = { keepAliveMs: HOME_STORE_KEEP_ALIVE_MS };

/** Before the page is drawn: it then comes whole. */
export async function readHomeAhead({ id, grade, rotationAnchor }: Classroom): Promise<void> {
  const today = getTodayString();
  await Promise.all([
    readAhead(getTeacherName, [grade], NAMING),
    readAhead(readDayFlags, [id, today], LOADING),
    readAhead(readHomeLessons, [id, today, rotationAnchor], LOADING),
    readAhead(readHomeAttendance, [id, today], LOADING),
    readClassAhead(id, today),
    fetchRemindersAhead(today),
  ]);
}

interface HomeToday {
  /** Undefined until the day's lessons are there; the alerts of finished chapters follow. The same after a tap on attendance. */
  day: HomeDayData | undefined;
  attendance: HomeAttendance | undefined;
  error: string | null;
}

/** The classroom's day, always as it is stored now. */
export function useHomeToday({ id, name, grade, rotationAnchor }: Classroom, today: string): HomeToday {
  const teacherName = useLiveQuery(getTeacherName, [grade], NAMING);
  const flags = useLiveQuery(readDayFlags, [id, today], LOADING);
  const lessons = useLiveQuery(readHomeLessons, [id, today, rotationAnchor], LOADING);
  const attendance = useLiveQuery(readHomeAttendance, [id, today], LOADING);
  const isStanding = !!(flags.data && lessons.data && attendance.data);
  const readAlerts = useAlertReader(isStanding);
  const alerts = useLiveQuery(
    readAlerts,
    [id, grade, flags.data?.examAlertsEnabled ?? false, today],
    LOADING,
  );

  const day = useMemo(() => {
    if (!flags.data || !lessons.data) return undefined;
    return composeHomeDay({
      classroomId: id,
      classroomTitle: name,
      date: today,
      teacherName: teacherName.data ?? "",
      flags: flags.data,
      day: lessons.data,
      alerts: alerts.data ?? [],
    });
  }, [id, name, today, teacherName.data, flags.data, lessons.data, alerts.data]);
  const error = flags.error ?? lessons.error ?? attendance.error ?? alerts.error;
  return { day, attendance: attendance.data, error };
}

type AlertReader = (
  classroomId: string,
  grade: number,
  hasExamAlerts: boolean,
  today: string,
) => Promise<HomeAlert[]>;

const readNone: AlertReader = async () => [];

/** Looking for finished chapters takes longest, so neither the script nor the read comes before the page stands. */
function useAlertReader(isStanding: boolean): AlertReader {
  const [reader, setReader] = useState<{ read: AlertReader }>({ read: readNone });
  useEffect(() => {
    if (!isStanding) return;
    import("./chapter-alerts").then(
      ({ readChapterAlerts }) => setReader({ read: readChapterAlerts }),
      () => undefined,
    );
  }, [isStanding]);
  return reader.read;
}
