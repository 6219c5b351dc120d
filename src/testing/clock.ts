import { onTestFinished } from "vitest";
import { replaceClock } from "@/platform/clock";

/** Stops the clock at a moment, such as "2026-11-09T08:00:00+03:30", until the test ends. Call it again to let time pass. */
export function fixClock(moment: string): void {
  const time = Date.parse(moment);
  if (Number.isNaN(time)) throw new Error(`Not a moment: ${moment}`);
  replaceClock(() => time);
  onTestFinished(() => replaceClock());
}
