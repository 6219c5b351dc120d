import { useState, useSyncExternalStore } from "react";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { getTodayString } from "@/store/rules/dates";
import { type AttendanceDay, createAttendanceDay } from "./attendance-day";

/** The attendance of one day of the active classroom. Marks that aren't saved are there again when the teacher comes back from another day. */
export function useTodayAttendance(date: string = getTodayString()) {
  const [days] = useState(() => new Map<string, AttendanceDay>());
  const day = days.get(date) ?? createAttendanceDay(date);
  days.set(date, day);
  const snapshot = useSyncExternalStore(day.subscribe, day.getSnapshot);
  usePendingWork(snapshot.hasUnsavedMarks, "today-attendance", "حضور و غیاب ثبت‌نشده");
  const { toggleStatus, updateAbsence, saveSession } = day;
  return { ...snapshot, date, toggleStatus, updateAbsence, saveSession };
}
