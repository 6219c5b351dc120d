import { localDayOf } from "@/roster/day-gaps";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { type JalaliMonthKey, monthDates, monthRange } from "@/store/rules/jalali-months";

/**
 * Whether anything was recorded in a classroom between the first of the month and today. The home page asks this, so
 * the kinds of records are read one after the other, the daily ones first, and the first find ends the search.
 */
export async function monthHasData(classroomId: string, month: JalaliMonthKey): Promise<boolean> {
  const days = new Set(monthDates(month, getTodayString()));
  if (!days.size) return false;
  const students = await repositories.student.getByClassroomId(classroomId);
  const ids = new Set(students.map(({ id }) => id));
  const isOfStudent = ({ studentId }: { studentId: string }) => ids.has(studentId);
  const isInMonth = ({ date }: { date: string }) => days.has(localDayOf(date));

  const { start, end } = monthRange(month);
  const searches = [
    async () =>
      (await repositories.attendance.getBetween(classroomId, start, end)).some(
        (row) => isInMonth(row) && isOfStudent(row),
      ),
    async () => (await repositories.lessonRecord.getByClassroom(classroomId)).some(isInMonth),
    async () =>
      (await repositories.dailyNote.getByClassroom(classroomId)).some(
        (note) => isInMonth(note) && note.content?.trim(),
      ),
    async () => (await repositories.studentNote.getByClassroom(classroomId)).some(isInMonth),
    async () =>
      (await repositories.classroomQuestion.getByClassroomId(classroomId)).some(
        (question) => isInMonth(question) && isOfStudent(question),
      ),
    async () => (await repositories.exam.getByClassroom(classroomId)).some(isInMonth),
    async () =>
      (await repositories.homework.getByClassroomId(classroomId)).some(({ dateAssigned }) =>
        isInMonth({ date: dateAssigned }),
      ),
    async () => (await repositories.parentMeeting.getByClassroom(classroomId)).some(isInMonth),
  ];
  for (const search of searches) if (await search()) return true;
  return false;
}
