import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { useLiveQuery } from "@/shell/use-live-query";
import { useToday } from "@/shell/use-today";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { calendarService } from "@/store/rules/school-calendar";
import { getPreferredDueDate, type SchoolDaysInput } from "./homework-due-dates";

/** The next school day on which the active classroom has the subject; nothing while it is being looked for. */
export function usePreferredHomeworkDueDate(subjectId: string | undefined): {
  preferredDueDate: string | undefined;
} {
  const { data } = useLiveQuery(readPreferredDueDate, [subjectId, useToday()]);
  // While another subject is being read, the data are still those of the one before.
  return { preferredDueDate: data?.subjectId === subjectId ? data?.date : undefined };
}

async function readPreferredDueDate(subjectId: string | undefined, today: string) {
  const classroom = subjectId && (await getActiveClassroom());
  if (!classroom) return undefined;
  return { subjectId, date: getPreferredDueDate({ subjectId, ...(await readSchoolDays(classroom, today)) }) };
}

/** From the classroom's timetable and the school calendar. */
export async function readSchoolDays(
  { id, rotationAnchor }: Pick<Classroom, "id" | "rotationAnchor">,
  today: string,
): Promise<SchoolDaysInput> {
  return {
    schedule: await repositories.weeklySchedule.getByClassroomId(id),
    today,
    isDayOff: calendarService.isSchoolDayOff,
    weekParityForDate: (date) => getCurrentWeekParity(rotationAnchor, date),
  };
}
