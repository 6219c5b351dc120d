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
      <div className="flex max-w-[1120px] items-center gap-2">
        <p className="flex-1 whitespace-nowrap font-medium text-muted-foreground text-sm">{displayDate}</p>
        <ActiveClassroomChip title={classroomTitle} />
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
