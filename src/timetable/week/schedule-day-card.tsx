import { Fragment } from "react";
import { cn } from "@/shell/controls/cn";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import type { CombinedWeekDay, CombinedWeekLesson } from "@/timetable/model/combined-week";
import { ColorMark } from "./color-mark";
import { DayName } from "./day-name";

const SHORT_NAMES: Record<string, string> = {
  "هدیه‌های آسمانی": "هدیه",
  "مطالعات اجتماعی": "مطالعات",
};
const OTHER_WEEK = "font-normal text-faint-foreground";

/** The last card of an odd number takes the whole row, its lessons side by side. */
export function ScheduleDayCard({ day, isToday }: { day: CombinedWeekDay; isToday: boolean }) {
  return (
    <section className="group/day card px-3.5 pt-2 pb-2.5 odd:last:col-span-2">
      <DayName isToday={isToday}>{day.dayName}</DayName>
      {day.lessons.length === 0 ? (
        <p className="min-h-8 text-faint-foreground text-sm">بدون درس</p>
      ) : (
        <ol className="grid gap-x-9 group-odd/day:group-last/day:grid-cols-2">
          {day.lessons.map((lesson) => (
            <LessonLine key={lesson.parts.map((part) => part.scheduleId).join()} lesson={lesson} />
          ))}
        </ol>
      )}
    </section>
  );
}

function LessonLine({ lesson }: { lesson: CombinedWeekLesson }) {
  return (
    <li className="flex min-h-7.75 items-center gap-2.25 font-semibold leading-normal">
      <ColorMark color={subjectColorVar(lesson.subjectColor)} />
      <span>
        {lesson.parts.map((part, index) => (
          <Fragment key={part.scheduleId}>
            {index > 0 && <span className={OTHER_WEEK}> / </span>}
            <span className={cn(part.displayParity === "other" && OTHER_WEEK)}>
              {SHORT_NAMES[part.subjectName] ?? part.subjectName}
            </span>
          </Fragment>
        ))}
      </span>
    </li>
  );
}
