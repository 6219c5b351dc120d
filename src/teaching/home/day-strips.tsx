import { Cake, type LucideIcon, Milestone } from "lucide-react";
import type { ReactNode } from "react";
import { Link } from "wouter";
import { BIRTHDAY_HORIZON_DAYS, computeUpcomingBirthdays, type UpcomingBirthday } from "@/roster/birthdays";
import { linkTo } from "@/shell/addresses";
import { readAhead, useLiveQuery } from "@/shell/use-live-query";
import { HOME_STORE_KEEP_ALIVE_MS } from "@/store/core/live-query-store";
import { repositories } from "@/store/repositories/repositories";
import { toPersianDigits } from "@/store/rules/digits";
import { calendarService } from "@/store/rules/school-calendar";
import { occasionNames } from "./occasion-names";

/** What the calendar says of the day. */
export function OccasionsStrip({ date }: { date: string }) {
  const occasions = calendarService.getNotableOccasions(date);
  if (!occasions.length) return null;
  return (
    <Strip icon={Milestone} tone="text-primary-ink">
      {occasionNames(occasions)}
    </Strip>
  );
}

interface ClassOfDay {
  hasStudents: boolean;
  birthdays: readonly UpcomingBirthday[];
}

const READING = { errorMessage: String, keepAliveMs: HOME_STORE_KEEP_ALIVE_MS };

export function readClassAhead(classroomId: string, today: string): Promise<void> {
  return readAhead(readClass, [classroomId, today], READING);
}

/** Undefined until it is known. */
export function useClassOfDay(classroomId: string, today: string): ClassOfDay | undefined {
  const { data, error } = useLiveQuery(readClass, [classroomId, today], READING);
  return error ? { hasStudents: true, birthdays: [] } : data;
}

async function readClass(classroomId: string, today: string): Promise<ClassOfDay> {
  const students = await repositories.student.getByClassroomId(classroomId);
  return {
    hasStudents: students.length > 0,
    birthdays: computeUpcomingBirthdays(students, today, BIRTHDAY_HORIZON_DAYS),
  };
}

/** Whose birthday is near. */
export function BirthdaysStrip({ reminders }: { reminders: readonly UpcomingBirthday[] }) {
  if (!reminders.length) return null;
  return (
    <Link href={linkTo("/students")} className="rounded-sm active:bg-muted">
      <Strip icon={Cake} tone="text-(--cat-blossom-vivid)">
        تولد: {reminders.map(birthdayOf).join(" · ")}
      </Strip>
    </Link>
  );
}

function birthdayOf({ firstName, lastName, isToday, daysUntil, displayDate }: UpcomingBirthday): string {
  const when = isToday ? "امروز" : `${toPersianDigits(daysUntil)} روز مانده — ${displayDate}`;
  return `${firstName} ${lastName} (${when})`;
}

function Strip({ icon: Icon, tone, children }: { icon: LucideIcon; tone: string; children: ReactNode }) {
  return (
    <p className="flex items-start gap-2.5 px-2 py-2 font-medium text-sm">
      <Icon aria-hidden className={tone} />
      <span className="wrap-anywhere min-w-0">{children}</span>
    </p>
  );
}
