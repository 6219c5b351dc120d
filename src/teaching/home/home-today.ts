import type { DayFlags } from "@/lessons/day-flags";
import { teacherNounFa } from "@/roster/teacher-noun";
import { linkTo } from "@/shell/addresses";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { formatDateFull, getDayOfWeek, parseDateLocal } from "@/store/rules/dates";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { calendarService } from "@/store/rules/school-calendar";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";
import type { HomeAlert, HomeAttendance, HomeDayData, HomeLesson } from "./home-today-data";

/*
 * The day of one classroom, read in parts: each runs again only after a change of its own, and a tap on attendance
 * doesn't read the lessons anew.
 */

interface DayLessons {
  lessons: HomeLesson[];
  hasWeeklySchedule: boolean;
}

export function readHomeLessons(
  classroomId: string,
  date: string,
  rotationAnchor?: string,
): Promise<DayLessons> {
  const tables = [db.weeklySchedules, db.lessonRecords, db.teachingProgress, db.homework, db.subjects];
  // One transaction for all: the first page of every start waits for it.
  return db.transaction("r", tables, async () => {
    const [slots, records, progress, homework] = await Promise.all([
      repositories.weeklySchedule.getByClassroomId(classroomId),
      repositories.lessonRecord.getByClassroomAndDate(classroomId, date),
      repositories.teachingProgress.getByClassroomId(classroomId),
      repositories.homework.getByAssignedDate(classroomId, date),
    ]);
    const hasWeeklySchedule = slots.length > 0;
    if (calendarService.isSchoolDayOff(date)) return { lessons: [], hasWeeklySchedule };

    const day = parseDateLocal(date);
    const parity = getCurrentWeekParity(rotationAnchor, day);
    const periods = slots
      .filter((slot) => slot.dayOfWeek === getDayOfWeek(day) + 1)
      .filter(({ weekParity }) => !weekParity || !parity || weekParity === parity)
      .sort((a, b) => a.lessonOrder - b.lessonOrder);
    const subjects = await db.subjects.bulkGet(periods.map((period) => period.subjectId));

    const lessons = periods.map(({ id, subjectId, lessonOrder }, place): HomeLesson => {
      const isOfSubject = (row: { subjectId: string }) => row.subjectId === subjectId;
      const lessonRecord = records.filter(isOfSubject).at(-1);
      return {
        scheduleId: id,
        subjectId,
        subjectName: subjects[place]?.name ?? UNKNOWN_SUBJECT.name,
        lessonOrder,
        lessonRecord,
        completed: lessonRecord?.completed ?? false,
        progressStatus: progress.find(isOfSubject)?.status,
        hasHomeworkToday: homework.some(isOfSubject),
      };
    });
    return { lessons, hasWeeklySchedule };
  });
}

/** On a day off nobody counts as absent. */
export async function readHomeAttendance(classroomId: string, date: string): Promise<HomeAttendance> {
  const rows = calendarService.isSchoolDayOff(date)
    ? []
    : await repositories.attendance.getByDate(classroomId, date);
  return {
    absentCount: rows.filter((row) => row.status === "absent").length,
    hasAttendanceSession: rows.length > 0,
  };
}

/** By her name or, before that is known, as teachers of the grade are called. */
export async function getTeacherName(grade?: number): Promise<string> {
  const teacher = await repositories.teacher.getCurrent().catch(() => null);
  return teacher?.fullName || teacherNounFa(grade);
}

interface Parts extends Pick<HomeDayData, "classroomId" | "classroomTitle" | "date" | "teacherName"> {
  flags: DayFlags;
  day: DayLessons;
  /** Of finished topics and chapters. */
  alerts: readonly HomeAlert[];
}

export function composeHomeDay({ flags, day, alerts, ...known }: Parts): HomeDayData {
  const { date } = known;
  const isWeekend = calendarService.isSchoolDayOff(date);
  const behind = flags.progressAlertsEnabled ? alertOfBehind(day.lessons, date) : [];
  return {
    ...known,
    displayDate: formatDateFull(date),
    isWeekend,
    dayEnded: !isWeekend && flags.isEnded,
    lessons: day.lessons,
    completedLessons: day.lessons.filter((lesson) => lesson.completed).length,
    totalLessons: day.lessons.length,
    hasWeeklySchedule: day.hasWeeklySchedule,
    progressAlertsEnabled: flags.progressAlertsEnabled,
    hasAiConsent: flags.hasAiConsent,
    alerts: [...behind, ...alerts],
  };
}

/** One alert for all of today's subjects that are behind the plan. */
function alertOfBehind(lessons: readonly HomeLesson[], date: string): HomeAlert[] {
  const names = new Map(
    lessons
      .filter((lesson) => lesson.progressStatus === "behind")
      .map(({ subjectId, subjectName }) => [subjectId, subjectName]),
  );
  if (!names.size) return [];
  const list = [...names.values()].join("، ");
  return [
    {
      id: `behind-${date}`,
      type: "behind",
      subjectIds: [...names.keys()],
      message: names.size === 1 ? `${list} عقب‌تر از بودجه‌بندی است` : `هشدار بودجه‌بندی: ${list}`,
      href: linkTo("/reports/teaching"),
      dismissible: false,
    },
  ];
}
