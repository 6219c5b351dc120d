import { useEffect, useState, useSyncExternalStore } from "react";
import { forgetUnstorableWork } from "@/shell/classroom/unfinished-work";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { getTodayString } from "@/store/rules/dates";
import { type AttendanceDay, createAttendanceDay, findKeptDay } from "./attendance-day";

/** The attendance of one day of the active classroom. Marks that aren't saved are there again whenever the teacher comes back to the day. */
export function useTodayAttendance(date: string = getTodayString()) {
  const { classroom } = useActiveClassroom();
  const [days] = useState(() => new Map<string, AttendanceDay>());
  const day = days.get(date) ?? findKeptDay(classroom?.id, date) ?? createAttendanceDay(date);
  days.set(date, day);
  const snapshot = useSyncExternalStore(day.subscribe, day.getSnapshot);
  useEffect(() => forgetUnstorableWork, []);
  const { toggleStatus, updateAbsence, saveSession } = day;
  return { ...snapshot, date, toggleStatus, updateAbsence, saveSession };
}
