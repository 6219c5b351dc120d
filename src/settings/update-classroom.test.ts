import { expect, test, vi } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedLessons, seedSubjects } from "@/testing/seed";
import { updateClassroom } from "./update-classroom";

freshDatabase();

const values = { name: "مهربانی", grade: 5, academicYear: "۱۴۰۵-۱۴۰۶" };
const lesson = (dayOfWeek: number, lessonOrder: number, subjectId: string) => ({
  dayOfWeek,
  lessonOrder,
  subjectId,
});

async function timetableOf(classroomId: string) {
  const lessons = await repositories.weeklySchedule.getByClassroomId(classroomId);
  const parities = new Set(lessons.map(({ weekParity }) => weekParity ?? "every"));
  return { count: lessons.length, parities: [...parities].sort(), lessons };
}

test("another grade brings its own timetable, and each week has the lessons that belong to it", async () => {
  fixClock("2026-11-11T10:00:00+03:30");
  for (const grade of [1, 2, 3]) await seedSubjects(grade);
  const { id } = await seedClassroom({ grade: 1 });
  await seedLessons({ id }, [{ ...lesson(2, 4, "subj_g1_1"), weekParity: "odd" }]);

  expect(await updateClassroom({ ...values, grade: 2 })).toMatchObject({ gradeChanged: true });
  const second = await timetableOf(id);
  expect(second.lessons.filter(({ weekParity }) => weekParity)).toMatchObject([
    { dayOfWeek: 2, lessonOrder: 4, weekParity: "odd" },
  ]);

  await updateClassroom({ ...values, grade: 3 });
  expect(await timetableOf(id)).toMatchObject({ count: 48, parities: ["even", "odd"] });
  expect(await repositories.classroom.getById(id)).toMatchObject({ grade: 3, rotationAnchor: "2026-11-07" });

  await updateClassroom({ ...values, grade: 1 });
  expect(await timetableOf(id)).toMatchObject({ count: 24, parities: ["every"] });
  expect((await repositories.classroom.getById(id))?.rotationAnchor).toBeUndefined();

  await updateClassroom({ ...values, grade: 8, mySubjectIds: ["subj_g8_1"] });
  expect(await timetableOf(id)).toMatchObject({ count: 0 });
});

test.each([
  ["none are given, the grade stays", { ...values }, ["a"]],
  ["none are given, the grade changes", { ...values, grade: 7 }, undefined],
  ["she teaches all of them again", { ...values, mySubjectIds: [] }, undefined],
  ["she teaches others", { ...values, mySubjectIds: ["b"] }, ["b"]],
])("the teacher's own subjects when %s", async (_, given, expected) => {
  const { id } = await seedClassroom({ grade: 5, mySubjectIds: ["a"] });
  await updateClassroom(given);
  expect((await repositories.classroom.getById(id))?.mySubjectIds).toEqual(expected);
});

const opened = { ...values, mySubjectIds: ["a", "b"] };
test.each([
  ["the name", { name: "امید" }, { grade: 6, mySubjectIds: undefined }, { name: "امید", grade: 6 }],
  [
    "her subjects, which are no longer of the class's grade",
    { mySubjectIds: ["a"] },
    { grade: 6, mySubjectIds: ["c"] },
    { grade: 6, mySubjectIds: ["c"] },
  ],
  [
    "the year",
    { academicYear: "۱۴۰۴-۱۴۰۵" },
    { mySubjectIds: ["b"] },
    { yearStart: 1404, mySubjectIds: ["b"] },
  ],
  [
    "the grade, which the new subjects don't belong to",
    { grade: 4, mySubjectIds: undefined },
    { name: "امید", mySubjectIds: ["b"] },
    { name: "امید", grade: 4, mySubjectIds: undefined },
  ],
])(
  "a form in which she changed %s keeps what was stored elsewhere meanwhile",
  async (_, typed, elsewhere, expected) => {
    await seedSubjects(4);
    const { id } = await seedClassroom({ ...opened, yearStart: 1405 });
    await seedLessons({ id }, [lesson(1, 1, "b")]);
    await repositories.classroom.update({ id, ...elsewhere });

    const { gradeChanged } = await updateClassroom({ ...opened, ...typed }, opened);
    const { name, grade, yearStart, mySubjectIds } = (await repositories.classroom.getById(id)) ?? {};
    expect({ name, grade, yearStart, mySubjectIds }).toMatchObject(expected);
    expect(gradeChanged).toBe("grade" in typed);
    if (!gradeChanged) expect(await timetableOf(id)).toMatchObject({ count: 1 });
  },
);

test("lessons leave the timetable when she no longer teaches them, not when she corrects the name", async () => {
  const { id } = await seedClassroom({ grade: 5, mySubjectIds: ["a", "b"] });
  await seedLessons({ id }, [
    lesson(1, 1, "a"),
    { ...lesson(1, 2, "b"), weekParity: "even" },
    lesson(1, 3, "of another teacher"),
  ]);
  await updateClassroom({ ...values, mySubjectIds: ["b", "a"] });
  expect(await timetableOf(id)).toMatchObject({ count: 3 });

  const [, kept] = (await timetableOf(id)).lessons;
  await updateClassroom({ ...values, mySubjectIds: ["b"] });
  expect((await timetableOf(id)).lessons).toEqual([kept]);
});

test("a failure on the way changes nothing, and the save can be pressed again", async () => {
  const { id } = await seedClassroom({ grade: 5 });
  await seedLessons({ id }, [lesson(1, 1, "a")]);
  const isUntouched = async () => {
    expect(await repositories.classroom.getById(id)).toMatchObject({ name: "پنجم الف", grade: 5 });
    expect(await timetableOf(id)).toMatchObject({ count: 1 });
  };
  await expect(updateClassroom({ ...values, grade: 4 })).rejects.toThrow("Subject not found");
  await isUntouched();

  await seedSubjects(4);
  const refuse = vi.spyOn(repositories.weeklySchedule, "replaceSchedule").mockRejectedValueOnce(new Error());
  await expect(updateClassroom({ ...values, grade: 4 })).rejects.toThrow();
  refuse.mockRestore();
  await isUntouched();
  await updateClassroom({ ...values, grade: 4 });
  expect(await timetableOf(id)).toMatchObject({ count: 48 });
});

test("the school's grade and year win over what was typed", async () => {
  const { id } = await seedClassroom({ grade: 5, schoolLink: { ...SCHOOL_LINK, fromSchool: ["gradeYear"] } });
  const before = await repositories.classroom.getById(id);
  const { gradeChanged } = await updateClassroom({ ...values, grade: 6, academicYear: "۱۴۰۱-۱۴۰۲" });
  expect(gradeChanged).toBe(false);
  const { name, version, updatedAt, _dirty, ...kept } = (await repositories.classroom.getById(id)) ?? {};
  expect(name).toBe("مهربانی");
  expect(before).toMatchObject(kept);
});
