import { browserStorage, onBrowserStorageChange, tabStorage } from "@/platform/storage";
import { isRecord } from "@/store/rules/untrusted";
import type { AttendanceMark } from "./save-marks";

const keyOf = (day: string) => `dorvik-attendance-marks:${day}`;

/** The marks of a new day until she saves it: a phone may end the page in the middle of the list. */
export const marksCopy = {
  /** Those of every tab while the day is new. Once it is stored, only this tab's own still wait. */
  read(day: string, isStored: boolean): [studentId: string, mark: AttendanceMark][] {
    return marksIn((isStored ? tabStorage : browserStorage).readJson(keyOf(day)));
  },

  /** What this tab has marked itself: a reload must bring it back, although another tab has saved the day. */
  keepForTab(day: string, marks: readonly [studentId: string, mark: AttendanceMark][]): void {
    if (marks.length) tabStorage.writeJson(keyOf(day), Object.fromEntries(marks));
    else tabStorage.remove(keyOf(day));
  },

  /**
   * Without a mark the student's is taken away. Those of the others stay: another tab may have made them. One that was
   * taken back stands as "present", or a tab that holds it too couldn't tell that from a saved day.
   */
  change(day: string, studentId: string, mark: AttendanceMark | undefined): void {
    const marks = new Map(marksCopy.read(day, false));
    if (mark) marks.set(studentId, mark);
    else marks.delete(studentId);
    if (marks.size) browserStorage.writeJson(keyOf(day), Object.fromEntries(marks));
    else marksCopy.remove(day);
  },

  remove(day: string): void {
    browserStorage.remove(keyOf(day));
  },

  /** Tells what all tabs had marked when another one changed it: by now that one may have saved the day. Returns the removal. */
  onOtherTab(
    day: string,
    listener: (marks: [studentId: string, mark: AttendanceMark][]) => void,
  ): () => void {
    return onBrowserStorageChange(keyOf(day), (text) => listener(marksIn(JSON.parse(text ?? "{}"))));
  },
};

function marksIn(copy: unknown): [studentId: string, mark: AttendanceMark][] {
  return isRecord(copy) ? Object.entries(copy).filter(isMark) : [];
}

function isMark(entry: [string, unknown]): entry is [string, AttendanceMark] {
  const [, mark] = entry;
  return isRecord(mark) && ["present", "absent", "late"].includes(String(mark.status));
}
