import { useEffect, useState, useSyncExternalStore } from "react";
import { forgetUnstorableWork } from "@/shell/classroom/unfinished-work";
import { getTodayString } from "@/store/rules/dates";
import { type AttendanceDay, createAttendanceDay } from "./attendance-day";

/** One day of the active classroom as it shows now, and what the teacher does to it. */
export function useTodayAttendance(date: string = getTodayString()) {
  return { date, ...useMarks(useAttendanceDay(date)) };
}

/** The attendance of one day of the active classroom, which stays read while the screen stands. */
export function useAttendanceDay(date: string): AttendanceDay {
  const [days] = useState(() => new Map<string, AttendanceDay>());
  const day = days.get(date) ?? createAttendanceDay(date);
  days.set(date, day);
  useEffect(() => day.subscribe(() => {}), [day]);
  useEffect(() => forgetUnstorableWork, []);
  return day;
}

/** What the day shows now. Each tap draws the component that asks anew, so the frame around the list doesn't. */
export function useMarks(day: AttendanceDay) {
  const snapshot = useSyncExternalStore(day.subscribe, day.getSnapshot);
  return { ...day, ...snapshot };
}
