import { getTodayString, parseDateLocal, toDateString } from "@/store/rules/dates";

/** The day that an address asks for: a real one, not after today. Any other value means today. */
export function resolveSelectedDateParam(value: string | null | undefined): string {
  const today = getTodayString();
  const isDay = /^\d{4}-\d\d-\d\d$/.test(value ?? "");
  return value && isDay && toDateString(parseDateLocal(value)) === value && value <= today ? value : today;
}
