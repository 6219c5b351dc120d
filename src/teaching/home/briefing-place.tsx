import { useState } from "react";
import { pageIsIdle } from "@/platform/idle";
import { isOnline } from "@/platform/network";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { cn } from "@/shell/controls/cn";
import { useLaterView } from "@/shell/use-later-view";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { ConsentLink } from "@/teaching/briefing/consent-link";
import { isQuotaUsedUp, readBriefing } from "@/teaching/briefing/stored-briefing";
import type { HomeDayData } from "./home-today-data";

const loadCard = async () => {
  await pageIsIdle();
  return (await import("@/teaching/briefing/daily-briefing-card")).DailyBriefingCard;
};

interface BriefingPlaceProps {
  classroom: Classroom;
  data: HomeDayData;
  hasStudents: boolean;
}

/**
 * Keeps the height of a closed card from the start, also when the model has nothing to say in the end: otherwise the
 * tiles below would move away under a thumb. On a wide screen they stand in another column, and the place goes once the
 * model turns out to have nothing. Where nothing can come, as without a network, there is none from the start.
 */
export function BriefingPlace({ classroom, data, hasStudents }: BriefingPlaceProps) {
  const isKnown = !data.lessons.length || !hasStudents || readBriefing(classroom.id) !== undefined;
  const [hasPlace] = useState(
    () => !isArchivedClassroom(classroom) && (isKnown || (isOnline() && !isQuotaUsedUp())),
  );
  // It comes with the first picture, and without the card's script.
  const needsConsent = !isKnown && !data.hasAiConsent && !isReadOnlyMode(db.name);
  const Card = useLaterView(loadCard, hasPlace && !needsConsent);
  if (!hasPlace) return null;
  return (
    <div className={cn("min-h-[58px]", Card && !isKnown && "lg:min-h-0 lg:empty:hidden")}>
      {needsConsent && <ConsentLink />}
      {!needsConsent && Card && data.teacherName && (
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
