import { browserStorage } from "@/platform/storage";
import { type KeptWork, keepWork, releaseWork } from "@/shell/classroom/unfinished-work";
import { getTodayString, gregorianToShamsiDayMonth, parseDateLocal, weekdayName } from "@/store/rules/dates";
import { isRecord } from "@/store/rules/untrusted";
import type { AttendanceMark, Day, Marks } from "./save-marks";

const keyOf = ({ classroomId, date }: Day) => `dorvik-attendance-marks:${classroomId} ${date}`;

/** One for each day, so that a question names it once. */
const works = new Map<string, KeptWork>();
/** Where the browser refuses to keep them they last as long as the page. */
const refused = new Map<string, Marks>();

/**
 * The marks of new days until the teacher saves them: one truth for all tabs, and for the next page when the phone has
 * ended this one. Each has a key of its own: a tab hears a moment late of what another one marks, and with all under one
 * key it would take that away again.
 */
export const unsavedMarks = {
  read(day: Day): Marks {
    return refused.get(keyOf(day)) ?? marksUnder(keyOf(day));
  },

  write(day: Day, marks: Marks): void {
    const key = keyOf(day);
    const ids = new Set([...marksUnder(key).keys(), ...marks.keys()]);
    const isKept = [...ids].map((id) => keep(`${key} ${id}`, id, marks.get(id))).every(Boolean);
    if (isKept) {
      browserStorage.remove(key);
      refused.delete(key);
    } else refused.set(key, marks);
    const work = works.get(key) ?? workOf(day);
    works.set(key, work);
    if (marks.size) keepWork(work);
    else releaseWork(work);
  },
};

/** Who is marked absent today without being stored yet. */
export function findMarkedAbsent(classroomId: string): ReadonlySet<string> {
  const marks = unsavedMarks.read({ classroomId, date: getTodayString() });
  return new Set([...marks].filter(([, { status }]) => status === "absent").map(([studentId]) => studentId));
}

function workOf(day: Day): KeptWork {
  return {
    // Another tab may have saved them.
    isOf: (classroomId) => classroomId === day.classroomId && unsavedMarks.read(day).size > 0,
    label() {
      if (day.date === getTodayString()) return "حضور و غیاب ثبت‌نشده";
      const date = `${weekdayName(parseDateLocal(day.date))} ${gregorianToShamsiDayMonth(day.date)}`;
      return `حضور و غیاب ثبت‌نشده‌ی ${date}`;
    },
    forget: () => unsavedMarks.write(day, new Map()),
  };
}

/** An earlier version had those of a day under the day's own key, in the same form. */
function marksUnder(dayKey: string): Marks {
  const copies = browserStorage.keys().filter((key) => key.startsWith(dayKey));
  return new Map(copies.flatMap((key) => marksIn(browserStorage.readJson(key))));
}

function keep(key: string, studentId: string, mark: AttendanceMark | undefined): boolean {
  if (!mark) return browserStorage.remove(key);
  const text = JSON.stringify({ [studentId]: mark });
  return text === browserStorage.read(key) || browserStorage.write(key, text);
}

function marksIn(copy: unknown): [string, AttendanceMark][] {
  return isRecord(copy) ? Object.entries(copy).filter(isMark) : [];
}

function isMark(entry: [string, unknown]): entry is [string, AttendanceMark] {
  const [, mark] = entry;
  return isRecord(mark) && ["present", "absent", "late"].includes(String(mark.status));
}
