import { Heart } from "lucide-react";
import { ActiveClassroomChip } from "@/shell/classroom/active-classroom-chip";
import { InboxBell } from "@/shell/inbox/inbox-bell";
import { usePageTitle } from "@/shell/use-page-title";
import { getTimeGreeting } from "@/store/rules/dates";
import { HomeAlertsButton } from "./home-alerts-button";
import type { HomeDayData } from "./home-today-data";

type HomeHeaderProps = Pick<HomeDayData, "displayDate" | "teacherName" | "classroomTitle" | "alerts">;

/** Stays in sight while the page scrolls. */
export function HomeHeader({ displayDate, teacherName, classroomTitle, alerts }: HomeHeaderProps) {
  usePageTitle("خانه");
  return (
    <header className="frost sticky top-0 z-55 col-span-full px-(--gutter) pt-[calc(8px+env(safe-area-inset-top))] pb-2">
      {/* A long date wraps before the classroom's name becomes a single letter. */}
      <div className="grid max-w-[1120px] grid-flow-col grid-cols-[auto_minmax(6rem,1fr)] items-center gap-2">
        <p className="font-medium text-muted-foreground text-sm">{displayDate}</p>
        <div className="flex justify-end">
          <ActiveClassroomChip title={classroomTitle} />
        </div>
        <HomeAlertsButton alerts={alerts} />
        <InboxBell />
      </div>
      <h1 className="wrap-anywhere flex items-center gap-2 font-extrabold text-2xl">
        {getTimeGreeting()}
        {teacherName && `، ${teacherName}`}
        <Heart aria-hidden className="size-5 fill-current text-(--cat-blossom-vivid)" />
      </h1>
    </header>
  );
}
