/*
 * Checks the suggested timetables against the required number of sessions, then the service that
 * turns their subject names into the ids of stored subjects. The first test reads the built-in
 * list directly; the others seed the subjects of grade 4 first, since the service looks them up in
 * the repository.
 */
import { expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedSubjects } from "@/testing/seed";
import { BUILT_IN_TIMETABLES } from "./built-in-timetables";
import { ScheduleTemplateService } from "./schedule-template-service";
import { getRequiredSessions } from "./weekly-hours";

freshDatabase();
const service = new ScheduleTemplateService();

test("every suggested week holds the official lessons of its grade", () => {
  for (const grade of [1, 2, 3, 4, 5, 6]) {
    // Grades 3 to 5 have separate odd and even rows. For the others `undefined` matches the rows
    // that carry no parity.
    const weeks = [3, 4, 5].includes(grade) ? (["odd", "even"] as const) : [undefined];
    for (const week of weeks) {
      const lessons = BUILT_IN_TIMETABLES.filter(
        (lesson) => lesson.grade === grade && lesson.weekParity === week,
      );
      expect(lessons).toHaveLength(24);
      for (const { subjectName } of lessons) {
        const placed = lessons.filter((lesson) => lesson.subjectName === subjectName).length;
        // Grade, week and subject stand on both sides so that a failed comparison shows which one
        // is wrong.
        expect([grade, week, subjectName, placed]).toEqual([
          grade,
          week,
          subjectName,
          getRequiredSessions(grade, subjectName, week),
        ]);
      }
    }
  }
});

test("the two weeks of grade 4 differ in one lesson, and stand one after the other", async () => {
  await seedSubjects(4);
  const rows = await service.getTemplateForGrade(4);
  expect(rows.map((row) => row.weekParity)).toEqual([...Array(24).fill("odd"), ...Array(24).fill("even")]);
  // Rows 0 to 23 are the odd week and 24 to 47 the even one in the same order, so index + 24 is
  // the same place a week later.
  const differing = rows.slice(0, 24).filter((row, index) => row.subjectId !== rows[index + 24]?.subjectId);
  expect(differing).toEqual([{ dayOfWeek: 5, lessonOrder: 3, subjectId: "subj_g4_6", weekParity: "odd" }]);
});

test("a grade without a subject that its timetable names gets no half timetable, a secondary grade none", async () => {
  await seedSubjects(4);
  await repositories.subject.delete("subj_g4_7");
  // One missing subject rejects the whole call, so no partial list is returned.
  await expect(service.getTemplateForGrade(4)).rejects.toThrow("Subject not found: هنر");
  // No built-in row has grade 9, so no subject is looked up and nothing can throw.
  expect(await service.getTemplateForGrade(9)).toEqual([]);
});
