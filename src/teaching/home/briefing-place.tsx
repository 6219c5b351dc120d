import { useState } from "react";
import { pageIsIdle } from "@/platform/idle";
import { isOnline } from "@/platform/network";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { useLaterView } from "@/shell/use-later-view";
import type { Classroom } from "@/store/core/records";
import { isQuotaUsedUp, readBriefing } from "@/teaching/briefing/stored-briefing";
import type { HomeDayData } from "./home-today-data";

const loadCard = async () => {
  await pageIsIdle();
  return (await import("@/teaching/briefing/daily-briefing-card")).DailyBriefingCard;
};

/**
 * Keeps the height of a closed card from the start, also when the model has nothing to say in the end: otherwise the
 * tiles below would move away under a thumb. On a wide screen they stand in another column. Where nothing can come, as
 * without a network, there is no place from the start.
 */
export function BriefingPlace({ classroom, data }: { classroom: Classroom; data: HomeDayData }) {
  const [hasPlace] = useState(() => mayCome(classroom, data));
  const Card = useLaterView(loadCard, hasPlace);
  if (!hasPlace) return null;
  return (
    <div className="min-h-14 lg:min-h-0 lg:empty:hidden">
      {Card && data.teacherName && (
        <Card
          classroomId={data.classroomId}
          teacherName={data.teacherName}
          todayDate={data.displayDate}
          lessons={data.lessons}
          progressAlertsEnabled={data.progressAlertsEnabled}
        />
      )}
    </div>
  );
}

function mayCome(classroom: Classroom, { lessons }: HomeDayData): boolean {
  const isKnown = !lessons.length || readBriefing(classroom.id) !== undefined;
  return !isArchivedClassroom(classroom) && (isKnown || (isOnline() && !isQuotaUsedUp()));
}
