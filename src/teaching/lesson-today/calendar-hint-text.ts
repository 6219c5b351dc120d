import type { CalendarHint } from "@/lessons/day-lesson";
import { toPersianDigits } from "@/store/rules/digits";

export function calendarHintText(hint: CalendarHint): string {
  const { topic, occasionLabel, occasionDisplay, daysUntil, verified, isNextTopic, topicsAway } = hint;
  const occasion = verified ? occasionLabel : `حدود ${occasionLabel}`;
  const when =
    daysUntil <= 0 ? "همین روزهاست" : daysUntil === 1 ? "فرداست" : `${toPersianDigits(daysUntil)} روز دیگر`;
  return isNextTopic
    ? `این مبحث به ${occasion} گره خورده — ${when} (${occasionDisplay})`
    : `مبحث «${topic}» به ${occasion} گره خورده که ${when} است، اما ${toPersianDigits(topicsAway)} مبحث جلوتر است`;
}
