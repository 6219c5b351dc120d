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
 * ended this one.
 */
export const unsavedMarks = {
  read(day: Day): Marks {
    return refused.get(keyOf(day)) ?? marksIn(browserStorage.readJson(keyOf(day)));
  },

  write(day: Day, marks: Marks): void {
    const key = keyOf(day);
    const text = marks.size ? JSON.stringify(Object.fromEntries(marks)) : null;
    // Written once more, the same marks could take the place of newer ones that this tab hasn't heard of yet.
    const isKept =
      text === browserStorage.read(key) ||
      (text === null ? browserStorage.remove(key) : browserStorage.write(key, text));
    if (isKept) refused.delete(key);
    else refused.set(key, marks);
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

function marksIn(copy: unknown): Marks {
  return new Map(isRecord(copy) ? Object.entries(copy).filter(isMark) : []);
}

function isMark(entry: [string, unknown]): entry is [string, AttendanceMark] {
  const [, mark] = entry;
  return isRecord(mark) && ["present", "absent", "late"].includes(String(mark.status));
}
