import { changedClassroomValues } from "@/setup/my-classrooms/classroom-values";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import type { ClassroomFormValues } from "@/shell/classroom/classroom-schema";
import { db } from "@/store/core/db";
import type { Classroom, WeeklySchedule } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import type { SlotInput } from "@/store/repositories/weekly-schedule-repository";
import { parseAcademicYearText } from "@/store/rules/academic-years";
import { gradeHasBranches } from "@/store/rules/grades";
import { groupBy } from "@/store/rules/group-by";
import { getAnchorForParity } from "@/store/rules/parity";
import { classroomGradeYearLocked } from "@/store/rules/school-link";
import { ScheduleTemplateService, type TemplateRow } from "@/timetable/model/schedule-template-service";

export interface ClassroomUpdate {
  classroom: Classroom;
  gradeChanged: boolean;
}

/**
 * Changes the active classroom, and with its grade or the teacher's subjects its timetable: all of it or, after a failure, nothing.
 * Of a form that says what it was `opened` with, only what the teacher has changed there.
 */
export async function updateClassroom(
  given: ClassroomFormValues,
  opened?: ClassroomFormValues,
): Promise<ClassroomUpdate> {
  const id = await getActiveClassroomId();
  return db.transaction("rw", db.classrooms, db.weeklySchedules, db.subjects, async () => {
    const stored = id ? await repositories.classroom.getById(id) : null;
    if (!stored) throw new TeacherError("کلاس یافت نشد");
    const values = opened ? changedClassroomValues(given, opened, stored) : given;
    const { grade, academicYear } = classroomGradeYearLocked(stored) ? stored : values;
    const gradeChanged = grade !== stored.grade;
    const template = gradeChanged ? await new ScheduleTemplateService().getTemplateForGrade(grade) : [];
    const lessons = await repositories.weeklySchedule.getByClassroomId(stored.id);
    const renewed = withParities(template, lessons);

    const anchor = await repositories.classroom.getSharedAnchor([stored.id]);
    const yearStart = parseAcademicYearText(academicYear);
    // Subjects of another grade would hide all of the new one.
    const mySubjectIds = values.mySubjectIds ?? (gradeChanged ? undefined : stored.mySubjectIds);
    const classroom = await repositories.classroom.update({
      id: stored.id,
      name: values.name,
      grade,
      academicYear,
      mySubjectIds,
      ...(yearStart !== undefined && { yearStart }),
      ...(gradeHasBranches(grade) && values.branch && { branch: values.branch }),
      ...(alternates(template) && { rotationAnchor: anchor ?? getAnchorForParity("odd") }),
      // Left from the earlier grade it would make two weeks of one: her next correction would hold in one of them only.
      // Where no timetable comes with the grade, she makes her own, which may alternate as before.
      ...(renewed.length > 0 && !alternates(renewed) && { rotationAnchor: undefined }),
    });

    if (gradeChanged) {
      await replaceLessons(stored.id, renewed);
    } else if (mySubjectIds?.length && !isSameChoice(mySubjectIds, stored.mySubjectIds)) {
      await replaceLessons(
        stored.id,
        lessons.filter(({ subjectId }) => mySubjectIds.includes(subjectId)),
      );
    }
    return { classroom, gradeChanged };
  });
}

type Lesson = Omit<SlotInput, "classroomId">;

/** A lesson without a parity is held every week, whatever stood at its place. */
function replaceLessons(classroomId: string, lessons: readonly Lesson[]) {
  return repositories.weeklySchedule.replaceSchedule(
    classroomId,
    lessons.map((lesson) => ({ ...lesson, classroomId, weekParity: lesson.weekParity ?? null })),
  );
}

const alternates = (lessons: readonly Lesson[]) => lessons.some(({ weekParity }) => weekParity);

/** Where the classroom had a lesson in one of two weeks only, a timetable that is the same every week leaves the other free, too. */
function withParities(template: readonly TemplateRow[], former: readonly WeeklySchedule[]): Lesson[] {
  if (alternates(template)) return [...template];
  const places = groupBy(former, placeOf);
  return template.map((lesson) => {
    const [only, other] = places.get(placeOf(lesson)) ?? [];
    return { ...lesson, weekParity: other ? undefined : only?.weekParity };
  });
}

const placeOf = ({ dayOfWeek, lessonOrder }: Lesson) => `${dayOfWeek} ${lessonOrder}`;

function isSameChoice(chosen: readonly string[], stored: readonly string[] = []): boolean {
  return chosen.length === stored.length && chosen.every((id) => stored.includes(id));
}
