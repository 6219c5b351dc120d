import { localDayOf } from "@/roster/day-gaps";
import type { StudentNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { type JalaliMonthKey, monthRange } from "@/store/rules/jalali-months";
import { gradingScaleFor } from "@/store/rules/scores";
import { isMySubjectOf } from "@/store/rules/subject-filters";
import { byOldestDate, compareText } from "@/store/rules/text-order";

export type MonthRecords = Awaited<ReturnType<typeof readMonthRecords>>;

/** What a classroom has of a month: its present students' records, each under its local day. */
export async function readMonthRecords(classroomId: string, month: JalaliMonthKey) {
  const { start, end } = monthRange(month);
  const [
    classroom,
    students,
    allSubjects,
    timetable,
    attendance,
    lessons,
    progress,
    questions,
    allExams,
    homework,
    meetings,
    dailyNotes,
    studentNotes,
    teacher,
  ] = await Promise.all([
    repositories.classroom.getById(classroomId),
    repositories.student.getByClassroomId(classroomId),
    repositories.subject.getAll(),
    repositories.weeklySchedule.getByClassroomId(classroomId),
    repositories.attendance.getBetween(classroomId, start, end),
    repositories.lessonRecord.getByClassroom(classroomId),
    repositories.teachingProgress.getByClassroomId(classroomId),
    repositories.classroomQuestion.getByClassroomId(classroomId),
    repositories.exam.getByClassroom(classroomId),
    repositories.homework.getByClassroomId(classroomId),
    repositories.parentMeeting.getByClassroom(classroomId),
    repositories.dailyNote.getByClassroom(classroomId),
    repositories.studentNote.getByClassroom(classroomId),
    repositories.teacher.getCurrent(),
  ]);

  const inMonth = <Row extends { date: string }>(rows: readonly Row[]): Row[] =>
    rows.flatMap((row) => {
      const date = localDayOf(row.date);
      return start <= date && date <= end ? [{ ...row, date }] : [];
    });
  const subjects = new Map(
    allSubjects.filter(({ id }) => isMySubjectOf(classroom, id)).map((subject) => [subject.id, subject]),
  );
  const studentIds = new Set(students.map(({ id }) => id));
  const isOfStudent = ({ studentId }: { studentId: string }) => studentIds.has(studentId);
  const exams = inMonth(allExams).sort(byOldestDate);
  const results = await repositories.examResult.getByExams(exams.map(({ id }) => id));

  return {
    classroom,
    students,
    subjects,
    isScored: gradingScaleFor(classroom, teacher) === "numeric20",
    timetable,
    // Once a class has another grade, the subjects of the former one are counted no more: their last state would stay.
    progress: progress.filter(
      ({ subjectId }) => !classroom || subjects.get(subjectId)?.grade === classroom.grade,
    ),
    attendance: attendance.filter(isOfStudent),
    lessons: inMonth(lessons),
    questions: inMonth(questions).filter(isOfStudent),
    exams,
    results: results.filter(isOfStudent),
    homework: inMonth(homework.map(({ dateAssigned }) => ({ date: dateAssigned }))),
    meetings: inMonth(meetings),
    dailyNotes: inMonth(dailyNotes).filter(({ content }) => content?.trim()),
    notes: inMonth(studentNotes.sort(byWriting)),
  };
}

function byWriting(a: StudentNote, b: StudentNote): number {
  return (
    compareText(localDayOf(a.date), localDayOf(b.date)) ||
    compareText(a.createdAt, b.createdAt) ||
    compareText(a.id, b.id)
  );
}
