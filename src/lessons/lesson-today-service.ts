import { getActiveClassroom, requireActiveClassroom } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import {
  addDays,
  formatShamsiDate,
  getDayOfWeek,
  getTodayString,
  parseDateLocal,
  toDateString,
  weekdayName,
} from "@/store/rules/dates";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { calendarService } from "@/store/rules/school-calendar";
import type { CalendarOccasion } from "@/store/rules/school-calendar-file";
import { isDayEnded, readDayFlags } from "./day-flags";
import type { DayLesson } from "./day-lesson";
import {
  buildLessonsForDay,
  type ClassState,
  type DayPlan,
  lessonsOf,
  readClassState,
  readDayPlan,
} from "./day-lessons";
import { buildEndOfDayRows, type EndOfDayRow } from "./end-of-day-rows";
import { teachingService } from "./teaching-service";

export interface TeachingTodayData {
  classroomId: string;
  grade: number;
  /** Today, also in a preview. */
  date: string;
  displayDate: string;
  /** True on every day off, holidays included. */
  isWeekend: boolean;
  /** On a day off, and once the day is closed, the lessons are those of the next school day. */
  isPreview: boolean;
  previewDate?: string;
  previewDisplayDate?: string;
  progressAlertsEnabled: boolean;
  lessons: DayLesson[];
}

export interface NextSchoolDayPreview {
  date: string;
  displayDate: string;
  /** "فردا" or the name of the weekday. */
  dayLabel: string;
  lessons: DayLesson[];
  teacherMaterials: string[];
  studentMaterials: string[];
  occasions: CalendarOccasion[];
}

export const lessonTodayService = {
  buildLessonsForDay,
  buildEndOfDayRows,

  async getTeachingTodayData(): Promise<TeachingTodayData> {
    const classroom = await requireActiveClassroom();
    const date = getTodayString();
    const { isEnded, progressAlertsEnabled } = await readDayFlags(classroom.id, date);
    const [day, state] = await Promise.all([
      readShownDay(classroom, date, isEnded),
      readClassState(classroom.id),
    ]);
    return teachingTodayOf(day, state, progressAlertsEnabled);
  },

  async getNextSchoolDayPreview(): Promise<NextSchoolDayPreview | null> {
    const classroom = await getActiveClassroom();
    if (!classroom) return null;
    const today = getTodayString();
    const date = calendarService.getNextSchoolDay(today);
    const day = parseDateLocal(date);
    const lessons = await buildLessonsForDay(...placeOf(classroom, day));
    const topics = lessons.map(({ content }) => content).filter((content) => content !== null);
    return {
      date,
      displayDate: formatShamsiDate(day),
      dayLabel: date === toDateString(addDays(parseDateLocal(today), 1)) ? "فردا" : weekdayName(day),
      lessons,
      teacherMaterials: withoutRepeats(topics.flatMap((topic) => topic.teacherMaterials ?? [])),
      studentMaterials: withoutRepeats(topics.flatMap((topic) => topic.studentMaterials ?? [])),
      occasions: calendarService.getNotableOccasions(date),
    };
  },

  /** Records the lessons one after another. One that the day has already is left out: an earlier attempt may have failed half-way. */
  async recordEndOfDayBatch(
    classroomId: string,
    rows: readonly Pick<EndOfDayRow, "subjectId" | "lessonContentIds">[],
    date = getTodayString(),
  ): Promise<number> {
    const records = await repositories.lessonRecord.getByClassroomAndDate(classroomId, date);
    const recordedIds = new Set(records.map((record) => record.subjectId));
    for (const { subjectId, lessonContentIds } of rows) {
      if (recordedIds.has(subjectId)) continue;
      await teachingService.recordLesson({ classroomId, subjectId, lessonContentIds, date });
    }
    return rows.length;
  },

  /** Closes a day for one classroom, or for all of them. */
  markDayEnded(date: string, classroomId?: string): Promise<void> {
    return db.transaction("rw", db.appSettings, async () => {
      const settings = await repositories.appSettings.getSettings();
      if (!settings || (classroomId && isDayEnded(settings, date, classroomId))) return;
      const earlierIds = settings.dayEndedDate === date ? settings.dayEndedClassroomIds : undefined;
      await repositories.appSettings.patch({
        dayEndedDate: date,
        dayEndedClassroomIds: classroomId ? [...(earlierIds ?? []), classroomId] : undefined,
      });
    });
  },
};

/** What a classroom's timetable and plans depend on. */
type ClassroomPlan = Pick<Classroom, "id" | "grade" | "academicYear" | "rotationAnchor">;

/** Today or, in a preview, the next school day, with its plans. */
interface ShownDay extends Omit<TeachingTodayData, "progressAlertsEnabled" | "lessons"> {
  plan: DayPlan;
}

export async function readShownDay(
  classroom: ClassroomPlan,
  date: string,
  isEnded: boolean,
): Promise<ShownDay> {
  const today = parseDateLocal(date);
  const isWeekend = calendarService.isSchoolDayOff(today);
  const previewDate = isWeekend || isEnded ? calendarService.getNextSchoolDay(date) : undefined;
  const shownDay = previewDate ? parseDateLocal(previewDate) : today;
  const tables = [db.weeklySchedules, db.subjects, db.lessonContent];
  // One transaction for all its small questions: the page waits for them.
  const plan = await db.transaction("r", tables, async () => readDayPlan(...placeOf(classroom, shownDay)));
  return {
    classroomId: classroom.id,
    grade: classroom.grade,
    date,
    displayDate: formatShamsiDate(today),
    isWeekend,
    isPreview: previewDate !== undefined,
    ...(previewDate && { previewDate, previewDisplayDate: formatShamsiDate(shownDay) }),
    plan,
  };
}

export function teachingTodayOf(
  { plan, ...day }: ShownDay,
  state: ClassState,
  progressAlertsEnabled: boolean,
): TeachingTodayData {
  return { ...day, progressAlertsEnabled, lessons: lessonsOf(plan, state) };
}

/** What tells the lessons of a classroom's day. */
function placeOf({ id, grade, academicYear, rotationAnchor }: ClassroomPlan, day: Date) {
  return [id, grade, getDayOfWeek(day), academicYear, getCurrentWeekParity(rotationAnchor, day)] as const;
}

/** Plans write the same thing with and without joiners and blanks; it stays as it was first written. */
function withoutRepeats(materials: readonly string[]): string[] {
  const shown = new Map<string, string>();
  for (const material of materials) {
    const key = material.replace(/[\s\u200c]/g, "");
    if (key && !shown.has(key)) shown.set(key, material.trim());
  }
  return [...shown.values()];
}
