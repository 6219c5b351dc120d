import { useEffect, useState } from "react";
import { errorSentence } from "@/shell/error-sentence";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Classroom } from "@/store/core/records";
import { readDayFlags } from "@/teaching/core/day-flags";
import { composeHomeToday, getTeacherName, readHomeAttendance, readHomeLessons } from "./home-today";
import type { HomeAlert, HomeTodayData } from "./home-today-data";

const LOADING = {
  errorMessage: (error: unknown) => errorSentence(error, "خطا در بارگذاری اطلاعات امروز"),
};

interface HomeToday {
  /** Undefined until the day's lessons and attendance are there; the alerts of finished chapters follow. */
  data: HomeTodayData | undefined;
  error: string | null;
}

/** The classroom's day, always as it is stored now. */
export function useHomeToday({ id, name, grade, rotationAnchor }: Classroom, today: string): HomeToday {
  const teacherName = useLiveQuery(getTeacherName, [grade]);
  const flags = useLiveQuery(readDayFlags, [id, today], LOADING);
  const day = useLiveQuery(readHomeLessons, [id, today, rotationAnchor], LOADING);
  const attendance = useLiveQuery(readHomeAttendance, [id, today], LOADING);
  const isStanding = !!(flags.data && day.data && attendance.data);
  const readAlerts = useAlertReader(isStanding);
  const alerts = useLiveQuery(readAlerts, [id, flags.data?.examAlertsEnabled ?? false, today], LOADING);

  const error = flags.error ?? day.error ?? attendance.error ?? alerts.error;
  if (error || !flags.data || !day.data || !attendance.data) return { data: undefined, error };
  const data = composeHomeToday({
    classroomId: id,
    classroomTitle: name,
    date: today,
    teacherName: teacherName.data ?? "",
    flags: flags.data,
    day: day.data,
    attendance: attendance.data,
    alerts: alerts.data ?? [],
  });
  return { data, error };
}

type AlertReader = (classroomId: string, hasExamAlerts: boolean, today: string) => Promise<HomeAlert[]>;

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
