import { currentTime } from "@/platform/clock";
import { gregorianToShamsiDayMonth, readMoment, toDateString } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";

/** ۰۸:۰۵ today, ۱ مهر ۰۸:۰۵ for an earlier day. */
export function formatSavedAt(savedAt: string, now: Date = currentTime()): string {
  const moment = readMoment(savedAt);
  if (!moment) return "";
  const [hours, minutes] = [moment.getHours(), moment.getMinutes()].map((part) =>
    String(part).padStart(2, "0"),
  );
  const time = toPersianDigits(`${hours}:${minutes}`);
  const day = toDateString(moment);
  return day === toDateString(now) ? time : `${gregorianToShamsiDayMonth(day)} ${time}`;
}
