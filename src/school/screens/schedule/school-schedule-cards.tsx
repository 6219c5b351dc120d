import { useState, useSyncExternalStore } from "react";
import { Button } from "@/shell/controls/button";
import { useLiveQuery } from "@/shell/use-live-query";
import { readScheduleCards, type ScheduleCard } from "../../link/school-cards";
import { schoolSchedules } from "../../link/school-schedules";
import { SchoolScheduleSheet } from "./school-schedule-sheet";

/** Another version means other cards. */
const cardsOf = (_version: number) => readScheduleCards();

/** Timetables of schools that the teacher hasn't taken over yet, here or on another device. */
export function SchoolScheduleCards() {
  const version = useSyncExternalStore(schoolSchedules.subscribe, schoolSchedules.version, () => 0);
  const { data: cards = [] } = useLiveQuery(cardsOf, [version]);
  const [opened, setOpened] = useState<ScheduleCard>();

  return (
    <>
      {cards.map((card) => {
        const { linkId, className, organizationName, firstTime, next } = card;
        return (
          <section key={linkId} className="card wrap-anywhere grid gap-3 p-4">
            <div className="grid gap-0.5">
              <h3 className="font-semibold leading-relaxed">
                {firstTime
                  ? `مدرسه برنامه‌ی هفتگی «${className}» را فرستاد`
                  : `برنامه‌ی هفتگی «${className}» عوض شد`}
              </h3>
              <p className="text-muted-foreground text-sm">
                {`از طرف «${organizationName}». تا «اعمال» را نزنی، برنامه‌ی تو دست نمی‌خورد.`}
              </p>
            </div>
            <div className="flex flex-wrap gap-2">
              <Button variant="quiet" className="grow" onClick={() => setOpened(card)}>
                دیدن و اعمال
              </Button>
              <Button variant="ghost" onClick={() => schoolSchedules.later(linkId, next)}>
                بعداً
              </Button>
            </div>
          </section>
        );
      })}
      {opened && <SchoolScheduleSheet card={opened} onClose={() => setOpened(undefined)} />}
    </>
  );
}
