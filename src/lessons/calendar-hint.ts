import { daysSince } from "@/roster/day-gaps";
import type { LessonContent } from "@/store/core/records";
import { formatDateShort, getTodayString } from "@/store/rules/dates";
import { calendarService } from "@/store/rules/school-calendar";
import type { CalendarHint } from "./day-lesson";

const DAYS_AHEAD = 21;

/** The nearest occasion that a coming topic belongs to. Expects the topics still to be taught, in the order of the plan. */
export function findCalendarHint(
  openTopics: readonly LessonContent[],
  academicYear: string,
): CalendarHint | undefined {
  const today = getTodayString();
  let nearest: CalendarHint | undefined;
  openTopics.forEach(({ id, topic, isCalendarBound, calendarNote }, place) => {
    const note = isCalendarBound ? calendarNote?.trim() : "";
    const found = note ? calendarService.findDateForOccasion(note, academicYear) : null;
    if (!found || found.toDate < today) return;
    const daysUntil = daysSince(today, found.fromDate);
    if (daysUntil > DAYS_AHEAD || (nearest && nearest.daysUntil <= daysUntil)) return;
    nearest = {
      lessonContentId: id,
      topic,
      occasionLabel: found.occasion.label,
      occasionDate: found.fromDate,
      occasionDisplay: formatDateShort(found.fromDate),
      daysUntil,
      verified: found.occasion.verified,
      isNextTopic: place === 0,
      topicsAway: place,
    };
  });
  return nearest;
}
