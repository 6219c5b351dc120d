import { browserStorage } from "@/platform/storage";
import { getTodayString } from "@/store/rules/dates";

const DAILY_LIMIT = 20;
const DATE_KEY = "ai_daily_calls_date";
const COUNT_KEY = "ai_daily_calls_count";

/** How many more texts this device may ask for today. */
export function getRemainingCallsToday(): number {
  return Math.max(0, DAILY_LIMIT - callsToday());
}

export function countCall(): void {
  const count = callsToday() + 1;
  browserStorage.write(DATE_KEY, getTodayString());
  browserStorage.write(COUNT_KEY, String(count));
}

function callsToday(): number {
  if (browserStorage.read(DATE_KEY) !== getTodayString()) return 0;
  return Number(browserStorage.read(COUNT_KEY)) || 0;
}
