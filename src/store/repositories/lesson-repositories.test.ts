import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { DexieLessonContentRepository, type LessonContentInput } from "./lesson-content-repository";
import { DexieLessonRecordRepository, type LessonRecordInput } from "./lesson-record-repository";
import { DexieStudentNoteRepository } from "./student-note-repository";

freshDatabase();
const contents = new DexieLessonContentRepository();
const records = new DexieLessonRecordRepository();
const notes = new DexieStudentNoteRepository();

const topic: LessonContentInput = {
  grade: 5,
  subjectId: "math",
  topic: "کسرها",
  planOrder: 1,
  pageStart: 10,
  pageEnd: 12,
  chapterNumber: 1,
  difficulty: "easy",
  estimatedTime: 45,
  isChapterEnd: false,
  isCalendarBound: false,
  calendarNote: "",
  sessionObjectives: [],
  prerequisite: "",
  teacherMaterials: [],
  studentMaterials: [],
  teachingMethod: "",
  teachingSteps: [],
  teacherNotes: [],
  homeworkSuggestions: [],
  examSampleQuestions: [],
  media: {
    teacherVideos: [],
    studentVideos: [],
    worksheet: [],
    examFile: [],
    bookPage: [],
    interactiveExam: [],
  },
};

const lesson: LessonRecordInput = {
  classroomId: "class",
  subjectId: "math",
  date: "2026-10-03",
  lessonContentIds: ["a", "b"],
  completed: true,
};

test("topics come in the order in which they are taught", async () => {
  const third = await contents.create({ ...topic, planOrder: 3, pageStart: 15, pageEnd: 16 });
  const first = await contents.create(topic, { teacherPlanOrder: 0, section: 7 });
  const second = await contents.create({ ...topic, section: 2, source: "package" });
  await contents.create({ ...topic, subjectId: "art", grade: 4 });
  expect(await contents.getByGradeSubject(5, "math")).toEqual([first, second, third]);
  expect(await contents.getByGrade(5)).toEqual([first, second, third]);
  expect(first).toMatchObject({ section: 1, source: "local", isPlanAvailable: true });
  expect(second).toMatchObject({ section: 2, source: "package" });

  expect(await contents.getByPage(5, "math", 15)).toEqual(third);
  expect(await contents.getByPage(5, "math", 14)).toBeNull();
  await contents.softDelete(third.id);
  expect(await contents.getByPage(5, "math", 15)).toBeNull();
});

test("only the topics that move are written", async () => {
  const kept = await contents.create({ ...topic, teacherPlanOrder: 0 });
  const moved = await contents.create({ ...topic, teacherPlanOrder: 1 });
  const deleted = await contents.create(topic);
  await contents.softDelete(deleted.id);
  const orders = new Map([
    [kept.id, 0],
    [moved.id, 2],
    [deleted.id, 1],
    ["missing", 3],
  ]);
  expect(await contents.setTeacherPlanOrders(orders)).toBe(1);
  expect(await contents.getById(kept.id)).toEqual(kept);
  expect(await contents.getById(moved.id)).toMatchObject({ teacherPlanOrder: 2, version: 2 });
  expect(await contents.setTeacherPlanOrders(orders)).toBe(0);
});

test("only completed lessons count as teaching", async () => {
  fixClock("2026-10-04T08:00:00+03:30");
  const latest = await records.create(lesson);
  const deleted = await records.create({ ...lesson, lessonContentIds: ["c"] });
  await records.softDelete(deleted.id);
  await records.create({ ...lesson, lessonContentIds: ["d"], completed: false });
  await records.create({ ...lesson, subjectId: "art", lessonContentIds: ["e"] });
  await records.create({ ...lesson, classroomId: "other", date: "2026-10-04" });
  fixClock("2026-10-03T08:00:00+03:30");
  await records.create({ ...lesson, lessonContentIds: ["b", "f"], date: "2026-10-05" });

  expect(await records.getTaughtLessonContentIds("class", "math")).toEqual(new Set(["a", "b", "f"]));
  expect(await records.getLatest("class", "math")).toEqual(latest);
  expect(await records.getLatest("class", "science")).toBeNull();
  expect(await records.getByClassroomAndDate("class", lesson.date)).toHaveLength(3);
  expect(await records.getByDate("2026-10-04")).toHaveLength(1);
  expect(await records.getBySubject("math")).toHaveLength(4);
});

test("each classroom and subject that was taught is named once, in the order of the table", async () => {
  const rows = [
    { id: "5", ...lesson },
    { id: "4", ...lesson, classroomId: "other" },
    { id: "3", ...lesson, subjectId: "art" },
    { id: "2", ...lesson, completed: false },
    { id: "1", ...lesson, subjectId: "science", completed: false },
  ];
  const base = { createdAt: "", updatedAt: "", deletedAt: null, version: 1 };
  await db.lessonRecords.bulkAdd(rows.map((row) => ({ ...base, ...row })));
  expect(await records.getClassroomSubjectPairs()).toEqual([
    { classroomId: "class", subjectId: "art" },
    { classroomId: "other", subjectId: "math" },
    { classroomId: "class", subjectId: "math" },
  ]);
});

test("a class's notes are those of its students, without the deleted ones", async () => {
  const classroom = await seedClassroom();
  const students = await seedStudents(classroom, 3);
  const note = { title: "", content: "", date: "2026-10-03T08:00:00.000Z" };
  const stored = [];
  for (const { id: studentId } of students) {
    stored.push(await notes.create({ ...note, studentId, type: "general", forPrincipal: true }));
    stored.push(await notes.create({ ...note, studentId, type: "positive", forPrincipal: true }));
  }
  expect(stored.map((row) => row.forPrincipal)).toEqual([true, undefined, true, undefined, true, undefined]);

  const [leaver, ...others] = students;
  await db.students.update(leaver?.id ?? "", { deletedAt: note.date });
  const found = await notes.getByClassroom(classroom.id);
  expect(new Set(found.map((row) => row.studentId))).toEqual(new Set(others.map((row) => row.id)));
  expect(found).toHaveLength(4);
});
