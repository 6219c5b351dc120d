import { createListeners } from "@/platform/listeners";
import { browserStorage } from "@/platform/storage";
import { db } from "@/store/core/db";
import { encodeScheduleCells, parseSchoolSchedule, type SchoolSchedule } from "@/store/rules/school-schedule";

const keyOf = (linkId: string) => `dorvik-m9-school-schedule:${db.name}:${linkId}`;
const textOf = (linkId: string, { cells }: SchoolSchedule) => `${linkId}|${encodeScheduleCells(cells)}`;

let version = 0;
const postponed = new Set<string>();
const listeners = createListeners();

function changed(): void {
  version += 1;
  listeners.tell();
}

/** The latest timetable that each school has sent, until the teacher takes it over. */
export const schoolSchedules = {
  read(linkId: string): SchoolSchedule | undefined {
    return parseSchoolSchedule(browserStorage.readJson(keyOf(linkId)));
  },

  save(linkId: string, schedule: SchoolSchedule): void {
    const text = JSON.stringify(schedule);
    if (text === browserStorage.read(keyOf(linkId))) return;
    if (browserStorage.write(keyOf(linkId), text)) changed();
  },

  /** Another number whenever the cards may have changed. */
  version: () => version,
  subscribe: listeners.add,

  /** Not to be offered again before the page is loaded anew. */
  later(linkId: string, schedule: SchoolSchedule): void {
    postponed.add(textOf(linkId, schedule));
    changed();
  },

  isPostponed: (linkId: string, schedule: SchoolSchedule) => postponed.has(textOf(linkId, schedule)),

  /** To be called when a timetable was taken over. */
  changed,
};
