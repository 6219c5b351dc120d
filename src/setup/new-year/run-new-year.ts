import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import type { Classroom } from "@/store/core/records";
import { refreshArchiveLock } from "@/store/core/write-guards";
import type { ClassroomInput } from "@/store/repositories/classroom-repository";
import { repositories } from "@/store/repositories/repositories";
import type { StudentInput } from "@/store/repositories/student-repository";
import type { SlotInput } from "@/store/repositories/weekly-schedule-repository";
import { formatAcademicYear } from "@/store/rules/academic-years";
import { archivedAtOf, branchOf } from "@/store/rules/classrooms";
import { gradeHasBranches, isSecondaryGrade } from "@/store/rules/grades";
import { getAnchorForParity } from "@/store/rules/parity";
import { ScheduleTemplateService } from "@/timetable/model/schedule-template-service";
import {
  availableNewYearActions,
  enrollmentFrom,
  type NewYearChoice,
  NewYearError,
  type NewYearOutcome,
  newGradeFor,
  nextYearStartOf,
} from "./new-year-rules";

interface NewYearPlan {
  choice: NewYearChoice;
  classroom: Classroom;
  /** None where the classroom is only archived. */
  successor?: ClassroomInput;
  lessons: Omit<SlotInput, "classroomId">[];
  students: Omit<StudentInput, "classroomId">[];
}

/**
 * Archives the chosen classrooms with all that was recorded in them and makes their successors: all of it or, when
 * anything fails, nothing. `schedule: false` leaves the new timetables empty.
 */
export async function runNewYear(
  choices: readonly NewYearChoice[],
  { schedule = true }: { schedule?: boolean } = {},
): Promise<NewYearOutcome[]> {
  if (!choices.length) throw new NewYearError("کلاسی انتخاب نشده است");
  if (new Set(choices.map(({ classroomId }) => classroomId)).size < choices.length)
    throw new NewYearError("یک کلاس دو بار آمده است");
  // Lessons that are taken along keep their weeks, and all others follow them.
  const ending = choices.filter(({ action }) => action !== "sameGrade").map(({ classroomId }) => classroomId);
  const anchor = (await repositories.classroom.getSharedAnchor(ending)) ?? getAnchorForParity("odd");
  const plans: NewYearPlan[] = [];
  for (const choice of choices) plans.push(await planNewYearChoice(choice, schedule ? anchor : undefined));

  const outcomes = await db.transaction("rw", db.classrooms, db.students, db.weeklySchedules, async () => {
    const time = now();
    const done: NewYearOutcome[] = [];
    for (const plan of plans) done.push(await carryOut(plan, time));
    return done;
  });
  await followArchive();
  return outcomes;
}

/** Makes an archived classroom a current one again. */
export async function unarchiveClassroom(classroomId: string): Promise<Classroom> {
  const classroom = await repositories.classroom.unarchive(classroomId);
  await followArchive();
  return classroom;
}

/** The change is stored by now: a failure here must not look as if nothing had changed. */
async function followArchive(): Promise<void> {
  await refreshArchiveLock(db).catch((error: unknown) =>
    console.error("The archived classrooms could not be read", error),
  );
}

/** Without an anchor for weeks that begin to alternate there is no timetable. */
async function planNewYearChoice(choice: NewYearChoice, anchor: string | undefined): Promise<NewYearPlan> {
  const { classroomId, action } = choice;
  const classroom = await repositories.classroom.getById(classroomId);
  if (!classroom) throw new NewYearError("کلاس پیدا نشد");
  if (archivedAtOf(classroom)) throw new NewYearError(`«${classroom.name}» پیش‌تر بایگانی شده است`);
  if (!availableNewYearActions(classroom.grade).includes(action))
    throw new NewYearError(`برای «${classroom.name}» این کار ممکن نیست`);
  const grade = newGradeFor(action, classroom.grade);
  if (!grade) return { choice, classroom, lessons: [], students: [] };

  const yearStart = nextYearStartOf(classroom);
  const branch = gradeHasBranches(grade) ? (choice.branch ?? branchOf(classroom)) : undefined;
  const keepsSubjects = action === "sameGrade" && isSecondaryGrade(grade);
  const subjectIds = choice.subjectIds ?? (keepsSubjects ? classroom.mySubjectIds : undefined);
  const timetable = anchor
    ? await timetableFor(classroom, { action, grade, branch, subjectIds }, anchor)
    : undefined;
  return {
    choice,
    classroom,
    successor: {
      name: choice.newName?.trim() || classroom.name,
      grade,
      academicYear: formatAcademicYear(yearStart),
      yearStart,
      rotationAnchor: timetable?.rotationAnchor,
      branch,
      mySubjectIds: subjectIds && [...subjectIds],
    },
    lessons: timetable?.lessons ?? [],
    students: action === "promote" ? await studentsFor(classroom, choice) : [],
  };
}

interface Successor extends Pick<NewYearChoice, "action" | "branch" | "subjectIds"> {
  grade: number;
}

/** None where the lessons of neither the old class nor the grade would fit. */
async function timetableFor(
  classroom: Classroom,
  { action, grade, branch, subjectIds }: Successor,
  anchor: string,
): Promise<(Pick<NewYearPlan, "lessons"> & { rotationAnchor?: string }) | undefined> {
  if (action === "sameGrade" && branch === branchOf(classroom)) {
    const own = isSecondaryGrade(grade) && subjectIds?.length ? subjectIds : undefined;
    const lessons = await repositories.weeklySchedule.getByClassroomId(classroom.id);
    return {
      lessons: lessons
        .filter(({ subjectId }) => !own || own.includes(subjectId))
        .map(({ dayOfWeek, lessonOrder, subjectId, startTime, endTime, weekParity = null }) => ({
          dayOfWeek,
          lessonOrder,
          subjectId,
          startTime,
          endTime,
          weekParity,
        })),
      rotationAnchor: classroom.rotationAnchor,
    };
  }
  if (action !== "promote" || isSecondaryGrade(grade)) return undefined;
  const template = await new ScheduleTemplateService().getTemplateForGrade(grade);
  const alternates = template.some(({ weekParity }) => weekParity);
  return {
    lessons: template.map((lesson) => ({ ...lesson, weekParity: lesson.weekParity ?? null })),
    rotationAnchor: alternates ? anchor : undefined,
  };
}

async function studentsFor(
  { id, name }: Classroom,
  { carryStudentIds = [], copySensitive = false }: NewYearChoice,
): Promise<NewYearPlan["students"]> {
  const students = await repositories.student.getByClassroomId(id);
  const carried = new Set(carryStudentIds);
  const found = students.filter((student) => carried.has(student.id));
  if (found.length < carried.size) throw new NewYearError(`دانش‌آموز انتخاب‌شده در «${name}» نیست`);
  return found.map((student) => enrollmentFrom(student, copySensitive));
}

async function carryOut(plan: NewYearPlan, time: string): Promise<NewYearOutcome> {
  const { choice, classroom, successor, lessons, students } = plan;
  // Another tab or another device may have been quicker.
  const stored = await repositories.classroom.getById(classroom.id);
  if (!stored || archivedAtOf(stored))
    throw new NewYearError(`«${classroom.name}» در این میان عوض شد؛ دوباره شروع کن`);

  const created = successor && (await repositories.classroom.create(successor));
  if (created) {
    const classroomId = created.id;
    const inClassroom = <Row extends object>(row: Row) => ({ ...row, classroomId });
    if (lessons.length)
      await repositories.weeklySchedule.replaceSchedule(classroomId, lessons.map(inClassroom));
    if (students.length) await repositories.student.createMany(students.map(inClassroom));
  }
  await repositories.classroom.archive(classroom.id, time);
  return {
    fromClassroomId: classroom.id,
    action: choice.action,
    newClassroomId: created?.id ?? null,
    enrolled: students.length,
  };
}
