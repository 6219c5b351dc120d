import { expect, test } from "vitest";
import type { CalendarHint } from "@/lessons/day-lesson";
import { calendarHintText } from "./calendar-hint-text";

const hint: CalendarHint = {
  lessonContentId: "yalda",
  topic: "یلدا",
  occasionLabel: "شب یلدا",
  occasionDate: "2026-12-21",
  occasionDisplay: "۳۰ آذر",
  daysUntil: 12,
  verified: true,
  isNextTopic: true,
  topicsAway: 0,
};

test.each([
  [{}, "این مبحث به شب یلدا گره خورده — ۱۲ روز دیگر (۳۰ آذر)"],
  [{ daysUntil: 1 }, "این مبحث به شب یلدا گره خورده — فرداست (۳۰ آذر)"],
  [{ daysUntil: -1, verified: false }, "این مبحث به حدود شب یلدا گره خورده — همین روزهاست (۳۰ آذر)"],
  [
    { isNextTopic: false, topicsAway: 3 },
    "مبحث «یلدا» به شب یلدا گره خورده که ۱۲ روز دیگر است، اما ۳ مبحث جلوتر است",
  ],
])("%j", (fields, text) => {
  expect(calendarHintText({ ...hint, ...fields })).toBe(text);
});
