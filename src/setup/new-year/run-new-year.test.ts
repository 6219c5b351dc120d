import { expect, test, vi } from "vitest";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { ArchivedClassroomError } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { applyNewYear } from "./apply-new-year";
import {
  availableNewYearActions,
  defaultNewYearAction,
  type NewYearChoice,
  newYearDetailsError,
  suggestedClassroomName,
} from "./new-year-rules";
import { runNewYear, unarchiveClassroom } from "./run-new-year";

freshDatabase();

async function successorOf(classroom: Classroom, choice: Omit<NewYearChoice, "classroomId">) {
  const [outcome] = await runNewYear([{ classroomId: classroom.id, ...choice }]);
  const id = outcome?.newClassroomId ?? "";
  const lessons = await repositories.weeklySchedule.getByClassroomId(id);
  return { outcome, classroom: await repositories.classroom.getById(id), lessons };
}

test("a third grade moves up with its pupils, and this week is the odd one of the new timetable", async () => {
  fixClock("2026-09-22T08:00:00+03:30");
  await seedSubjects(4);
  const old = await seedClassroom({ name: "سوم", grade: 3, yearStart: 1403 });
  const [first, second] = await seedStudents(old, 2, {
    nationalCode: "0012345679",
    specialNeeds: ["gifted"],
    extraPhones: [{ owner: "mother", number: "0912" }],
  });
  const { outcome, classroom, lessons } = await successorOf(old, {
    action: "promote",
    newName: " چهارم ",
    carryStudentIds: [first?.id ?? ""],
    subjectIds: ["subj_g4_1"],
  });
  expect(outcome).toMatchObject({ fromClassroomId: old.id, enrolled: 1 });
  expect(classroom).toMatchObject({
    name: "چهارم",
    grade: 4,
    yearStart: 1404,
    academicYear: "۱۴۰۴-۱۴۰۵",
    rotationAnchor: "2026-09-19",
    mySubjectIds: ["subj_g4_1"],
  });
  expect(new Set(lessons.map(({ weekParity }) => weekParity))).toEqual(new Set(["odd", "even"]));

  const [carried] = await repositories.student.getByClassroomId(classroom?.id ?? "");
  expect(carried).toMatchObject({ personId: first?.personId, nationalCode: "0012345679" });
  expect(carried?.extraPhones).toEqual([{ owner: "mother", number: "0912" }]);
  expect(carried?.specialNeeds).toBeUndefined();
  await expect(repositories.student.softDelete(second?.id ?? "")).rejects.toThrow(ArchivedClassroomError);

  await unarchiveClassroom(old.id);
  await repositories.student.softDelete(second?.id ?? "");
});

test.each([
  [
    "the same grade keeps the teacher's own lessons",
    { action: "sameGrade" },
    ["subj_g8_1", "odd"],
    ["subj_g8_1"],
  ],
  [
    "other subjects take other lessons",
    { action: "sameGrade", subjectIds: ["subj_g8_2"] },
    ["subj_g8_2", undefined],
    ["subj_g8_2"],
  ],
  [
    "the next secondary grade starts without lessons",
    { action: "promote", subjectIds: ["subj_g9_1"] },
    undefined,
    ["subj_g9_1"],
  ],
] as const)("%s", async (_, choice, lesson, mySubjectIds) => {
  const old = await seedClassroom({ grade: 8, mySubjectIds: ["subj_g8_1"], rotationAnchor: "2026-09-19" });
  await seedLessons(old, [
    { dayOfWeek: 1, lessonOrder: 1, subjectId: "subj_g8_1", weekParity: "odd" },
    { dayOfWeek: 1, lessonOrder: 2, subjectId: "subj_g8_2" },
  ]);
  const { classroom, lessons } = await successorOf(old, choice);
  expect(lessons.map(({ subjectId, weekParity }) => [subjectId, weekParity])).toEqual(lesson ? [lesson] : []);
  expect(classroom?.mySubjectIds).toEqual(mySubjectIds);
  expect(classroom?.rotationAnchor).toBe(lesson && "2026-09-19");
});

test("new timetables go by the weeks of the lessons that are taken along", async () => {
  fixClock("2026-09-22T08:00:00+03:30");
  await seedSubjects(4);
  const third = await seedClassroom({ grade: 3, rotationAnchor: "2026-09-19" });
  const eighth = await seedClassroom({ grade: 8, rotationAnchor: "2026-09-12" });
  const outcomes = await runNewYear([
    { classroomId: third.id, action: "promote" },
    { classroomId: eighth.id, action: "sameGrade" },
  ]);
  for (const { newClassroomId } of outcomes)
    expect(await repositories.classroom.getById(newClassroomId ?? "")).toMatchObject({
      rotationAnchor: "2026-09-12",
    });
});

test("whatever is refused or fails leaves every classroom as it is", async () => {
  const good = await seedClassroom({ name: "خوب", grade: 6 });
  const top = await seedClassroom({ name: "آخر", grade: 12 });
  const [stranger] = await seedStudents(top, 1);
  const archive = { classroomId: good.id, action: "archiveOnly" } as const;
  const refusals: [string, NewYearChoice[]][] = [
    ["کلاسی انتخاب نشده است", []],
    ["یک کلاس دو بار آمده است", [archive, archive]],
    ["کلاس پیدا نشد", [archive, { classroomId: "?", action: "promote" }]],
    ["برای «آخر» این کار ممکن نیست", [archive, { classroomId: top.id, action: "promote" }]],
    [
      "دانش‌آموز انتخاب‌شده در «خوب» نیست",
      [{ classroomId: good.id, action: "promote", carryStudentIds: [stranger?.id ?? ""] }],
    ],
  ];
  for (const [sentence, choices] of refusals) await expect(runNewYear(choices)).rejects.toThrow(sentence);

  // Another tab archives the last one while its timetable is read.
  const read = vi.spyOn(repositories.weeklySchedule, "getByClassroomId");
  read.mockImplementationOnce(async () => {
    await repositories.classroom.archive(top.id, "2026-09-22T08:00:00.000Z");
    return [];
  });
  await expect(runNewYear([archive, { classroomId: top.id, action: "sameGrade" }])).rejects.toThrow(
    "«آخر» در این میان عوض شد؛ دوباره شروع کن",
  );
  read.mockRestore();
  const classrooms = await repositories.classroom.getAll();
  expect(classrooms).toHaveLength(2);
  expect(classrooms.filter(({ archivedAt }) => archivedAt).map(({ id }) => id)).toEqual([top.id]);
});

test("the successor of the active classroom becomes active, else the first new one", async () => {
  const other = await seedClassroom({ name: "دیگر", grade: 8 });
  const active = await seedClassroom({ name: "فعال", grade: 9 });
  const onDone = vi.fn();
  const [, outcome] = await applyNewYear(
    [
      { classroomId: active.id, action: "archiveOnly" },
      { classroomId: other.id, action: "promote" },
    ],
    onDone,
  );
  expect(onDone).toHaveBeenCalledOnce();
  expect(await getActiveClassroomId()).toBe(outcome?.newClassroomId);

  // Everything is stored by the time the archive is read again.
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  vi.spyOn(db.students, "where").mockImplementation(() => {
    throw new Error("gone");
  });
  const next = [{ classroomId: outcome?.newClassroomId ?? "", action: "archiveOnly" }] as const;
  await expect(applyNewYear(next, onDone)).resolves.toHaveLength(1);
  vi.restoreAllMocks();
});

test("a school's classroom is continued by the school, and only archived here", async () => {
  const { id } = await seedClassroom({ name: "شاهد", schoolLink: SCHOOL_LINK });
  await expect(applyNewYear([{ classroomId: id, action: "sameGrade" }], () => {})).rejects.toThrow(
    "«شاهد» از طرف مدرسه است؛ سال تازه‌اش را مدرسه می‌زند",
  );
  await expect(applyNewYear([{ classroomId: id, action: "archiveOnly" }], () => {})).resolves.toHaveLength(1);
});

test.each([
  ["کلاس (سوم)", 3, 4, "کلاس (چهارم)"],
  ["سوم الف، سوم ب", 3, 4, "چهارم الف، سوم ب"],
  ["سومین گروه", 3, 4, "سومین گروه"],
  ["دوازدهم", 2, 3, "دوازدهم"],
  ["سوم", 3, 3, "سوم"],
])("the name «%s» moves from grade %i to %i as «%s»", (name, oldGrade, newGrade, suggested) => {
  expect(suggestedClassroomName(name, oldGrade, newGrade)).toBe(suggested);
});

test.each([
  [5, "promote", 3],
  [6, "archiveOnly", 3],
  [12, "archiveOnly", 2],
])("grade %i starts at %s with %i choices", (grade, action, count) => {
  expect(defaultNewYearAction(grade)).toBe(action);
  expect(availableNewYearActions(grade)).toHaveLength(count);
});

test.each([
  [{ newName: " " }, "نام کلاس تازه را بنویس"],
  [{}, "رشته‌ی کلاس تازه را انتخاب کن"],
  [{ branch: "math" }, "دست‌کم یک درس از «درس‌های من» را انتخاب کن"],
  [{ branch: "math", subjectIds: ["s"] }, undefined],
] as const)("into grade 10 with %o: %s", (fields, sentence) => {
  const draft = {
    action: "promote",
    newName: "دهم",
    carry: new Set<string>(),
    copySensitive: false,
    ...fields,
  } as const;
  expect(newYearDetailsError({ grade: 9 }, draft)).toBe(sentence);
});
