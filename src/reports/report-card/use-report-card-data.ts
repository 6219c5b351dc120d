import { useEffect, useState } from "react";
import type { Classroom } from "@/store/core/records";
import { loadReportCardData, type ReportCardData } from "./report-card-data";

interface Loaded {
  classroomId: string;
  /** Undefined after a failed read. */
  data?: ReportCardData;
}

/** Read once: after every write a live read would compare the records of a whole year. */
export function useReportCardData(classroom: Classroom | undefined) {
  const [loaded, setLoaded] = useState<Loaded>();
  useEffect(() => {
    if (!classroom) return;
    let isWanted = true;
    const show = (data?: ReportCardData) => {
      if (isWanted) setLoaded({ classroomId: classroom.id, data });
    };
    loadReportCardData(classroom).then(show, () => show());
    return () => {
      isWanted = false;
    };
  }, [classroom]);

  const own = loaded?.classroomId === classroom?.id ? loaded : undefined;
  return { data: own?.data, hasFailed: own !== undefined && !own.data };
}
