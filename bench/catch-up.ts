import { db } from "@/store/core/db";
import type { LessonRecord, Subject, TeachingProgress } from "@/store/core/records";
import { remedialPlanService } from "@/teaching/catch-up/remedial-plan-service";
import { base, dayOf, range } from "./row-parts";
import type { BenchRow } from "./rows";

const SUBJECTS = 10;
const LESSONS = 750;
const ID = "behind";
const GRADE = 1;

/** A class that is behind in ten subjects, with the plans of the given grade. It is archived, so that no other figure knows of it. */
export async function prepareCatchUpRow(gradeWithPlans: number): Promise<BenchRow> {
  const subjectOf = (number: number) => `${ID}-s${number % SUBJECTS}`;
  const plans = await db.lessonContent.where("grade").equals(gradeWithPlans).toArray();
  await db.lessonContent.bulkAdd(
    plans.map((plan, number) => ({
      ...plan,
      id: `${ID}-${number}`,
      grade: GRADE,
      subjectId: subjectOf(number),
    })),
  );
  const archivedAt = "2026-07-01T06:00:00.000Z";
  await db.classrooms.add({
    ...base(ID),
    name: "کلاس عقب",
    grade: GRADE,
    academicYear: "",
    isActive: false,
    archivedAt,
  });
  await db.subjects.bulkAdd(
    range(SUBJECTS).map(
      (number): Subject => ({
        ...base(subjectOf(number)),
        name: `درس ${number}`,
        grade: GRADE,
        sortOrder: number,
        color: "#2563eb",
        icon: "book",
        isDefault: true,
      }),
    ),
  );
  await db.teachingProgress.bulkAdd(
    range(SUBJECTS).map(
      (number): TeachingProgress => ({
        ...base(`${ID}-p${number}`),
        classroomId: ID,
        subjectId: subjectOf(number),
        completedTopics: 10,
        targetTopics: 20,
        status: "behind",
        lastTeachingDate: dayOf(2026, 0),
      }),
    ),
  );
  await db.lessonRecords.bulkAdd(
    range(LESSONS).map(
      (number): LessonRecord => ({
        ...base(`${ID}-t${number}`),
        classroomId: ID,
        subjectId: subjectOf(number),
        date: dayOf(2026, number % 100),
        lessonContentIds: [`${ID}-${number % 100}`],
        completed: true,
      }),
    ),
  );
  return {
    name: "count what ten subjects are behind",
    limit: "250 ms",
    run: () => remedialPlanService.getSubjectStatuses(ID),
  };
}
