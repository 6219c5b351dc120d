/*
 * Checks the repositories of homework, notes, exams, messages, meetings, skipped topics, the
 * teacher, subjects, progress and worksheets against a real Dexie database. Most tests write
 * through a repository and read back through it or straight from the table, which shows whether a
 * removed field is truly gone. The shared dates serve the tests on order, and the last test turns
 * on read-only mode to separate what stays on the device from what doesn't.
 */
import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { ReadOnlyModeError, setReadOnlyMode } from "@/store/core/write-guards";
import { freshDatabase } from "@/testing/database";
import { DexieDailyNoteRepository } from "./daily-note-repository";
import { DexieExamRepository } from "./exam-repository";
import { DexieHomeworkRepository } from "./homework-repository";
import { DexieParentMeetingRepository } from "./parent-meeting-repository";
import { DexieParentMessageRepository } from "./parent-message-repository";
import { DexieSkippedTopicRepository } from "./skipped-topic-repository";
import { DexieSubjectRepository } from "./subject-repository";
import { DexieTeacherRepository } from "./teacher-repository";
import { DexieTeachingProgressRepository } from "./teaching-progress-repository";
import { DexieWorksheetRepository } from "./worksheet-repository";

freshDatabase();

/**
 * Neither sorted nor reversed: a list that merely kept or turned round the order of insertion
 * would not match `newestFirst`.
 */
const dates = ["2026-10-04", "2026-10-06", "2026-10-05"];
const newestFirst = ["2026-10-06", "2026-10-05", "2026-10-04"];

test("homework is for the whole class and general unless said otherwise", async () => {
  const homework = new DexieHomeworkRepository();
  const input = { classroomId: "class", subjectId: "math", title: "تمرین", dateAssigned: "2026-10-03" };
  const { id } = await homework.create({ ...input, dueDate: "2026-10-05" });
  // A field named with the value undefined is removed, whereas fields that were never named keep
  // the defaults they got at creation.
  expect(await homework.update({ id, dueDate: undefined })).toMatchObject({
    generatedByAI: false,
    difficultyLevel: "general",
    assignedStudentIds: [],
  });
  expect(await db.homework.get(id)).not.toHaveProperty("dueDate");
  await expect(homework.update({ id: "missing" })).rejects.toThrow("Homework not found");
});

test("recent homework is the latest of all classes, each day in the order of the table", async () => {
  const homework = new DexieHomeworkRepository();
  // Each row gets a classroom of its own, so a list that holds several of them must reach across
  // classes. The rows go straight into the table because the test needs fixed ids and a deleted
  // row.
  const row = (id: string, dateAssigned: string, deletedAt: string | null = null) => ({
    ...{ id, dateAssigned, deletedAt, classroomId: `class ${id}`, subjectId: "math", title: "" },
    ...{ generatedByAI: false, assignedStudentIds: [], createdAt: "", updatedAt: "", version: 1 },
  });
  await db.homework.bulkAdd([
    row("a", "2026-10-01"),
    row("b", "2026-10-03"),
    row("c", "2026-10-03"),
    row("d", "2026-10-03"),
    row("e", "2026-10-05"),
    row("f", "2026-10-06", "2026-10-06"),
  ]);
  const ids = async (limit?: number) => (await homework.getRecent(limit)).map(({ id }) => id).join("");
  // The deleted f is left out although it is the latest. Then comes e of the 5th, then b, c and d
  // of the 3rd in the order of their ids, and a of the 1st at the end.
  expect(await ids()).toBe("ebcda");
  // The limit may cut through a day: of the three rows of the 3rd, only b and c still fit after e.
  expect(await ids(3)).toBe("ebc");
  // Zero means no rows, not a missing limit.
  expect(await ids(0)).toBe("");
});

test("a day has one note, and the latest day comes first", async () => {
  const notes = new DexieDailyNoteRepository();
  for (const date of dates) await notes.upsert("class", date, "نخست");
  // The second write for the 5th lands on the same id and raises the version to 2. Empty text is
  // stored as the content and doesn't delete the note.
  const again = await notes.upsert("class", "2026-10-05", "");
  expect(again).toMatchObject({ id: "dn_class_2026-10-05", content: "", version: 2 });
  expect((await notes.getByClassroom("class")).map((note) => note.date)).toEqual(newestFirst);
  expect(await notes.getByClassroomAndDate("class", "2026-10-05")).toEqual(again);
  expect(await notes.getByClassroomAndDate("other", "2026-10-05")).toBeNull();
});

test("exams, messages and meetings come with the newest first", async () => {
  const exams = new DexieExamRepository();
  const messages = new DexieParentMessageRepository();
  const meetings = new DexieParentMeetingRepository();
  const message = { messageType: "progress", channel: "shad", content: "", generatedByAI: false } as const;
  for (const date of dates) {
    await exams.create({ classroomId: "class", subjectId: "math", date });
    await messages.create({ ...message, classroomId: "class", studentId: "a", date });
    // One meeting names two students, so it has to appear in the list of each.
    await meetings.create({ classroomId: "class", studentIds: ["a", "b"], date, topic: "", outcome: "" });
  }
  const lists = await Promise.all([
    exams.getByClassroom("class"),
    messages.getByClassroom("class"),
    messages.getByStudent("a"),
    meetings.getByClassroom("class"),
    meetings.getByStudent("a"),
    meetings.getByStudent("b"),
  ]);
  for (const list of lists) expect(list.map((row) => row.date)).toEqual(newestFirst);
});

test("a meeting's update brings its whole follow-up", async () => {
  const meetings = new DexieParentMeetingRepository();
  const input = { classroomId: "class", studentIds: ["a"], date: "2026-10-03", topic: "نظم", outcome: "خوب" };
  const { id } = await meetings.create({ ...input, followUp: "تماس", followUpDate: "2026-10-10" });
  // Only the topic is given. Date and outcome stay as they were, while both follow-up fields must
  // vanish from the stored row.
  await meetings.update({ id, topic: "درس" });
  const stored = await db.parentMeetings.get(id);
  expect(stored).toMatchObject({ ...input, topic: "درس" });
  expect(stored).not.toHaveProperty("followUp");
  expect(stored).not.toHaveProperty("followUpDate");
});

test("a topic is skipped once in each classroom", async () => {
  const skipped = new DexieSkippedTopicRepository();
  const input = { classroomId: "class", subjectId: "math", lessonContentId: "topic" };
  const first = await skipped.create({ ...input, reason: "وقت نبود" });
  expect(first.kind).toBe("deferred");
  await skipped.softDelete(first.id);
  // The deleted row comes back under its old id and time of creation, but the new decision
  // replaces its content: the earlier reason is not carried over.
  const second = await skipped.create({ ...input, kind: "dropped" });
  expect(second).toMatchObject({ id: first.id, createdAt: first.createdAt, kind: "dropped" });
  expect(second).not.toHaveProperty("reason");

  // A row can't be turned into one for another topic; the error names the refused field. The
  // subject, in contrast, may change, as the next step shows.
  await expect(skipped.update({ id: first.id, lessonContentId: "x" })).rejects.toThrow("«lessonContentId»");
  const moved = await skipped.update({ id: first.id, subjectId: "science" });
  const other = await skipped.create({ ...input, subjectId: "art", lessonContentId: "other" });
  await skipped.create({ ...input, classroomId: "class2" });
  // The list follows the subject id, so art stands before science although its row was created
  // later. The row of class2 is left out.
  expect(await skipped.getByClassroom("class")).toEqual([other, moved]);
  // The only math row of this classroom has moved to science, so the old subject finds nothing.
  expect(await skipped.getByClassroomAndSubject("class", "math")).toEqual([]);
  expect(await skipped.getByLessonContentId("class", "topic")).toEqual(moved);
  expect(await skipped.getByLessonContentId("class3", "topic")).toBeNull();
});

test("there is one teacher, and no dismissed alert is lost", async () => {
  const teachers = new DexieTeacherRepository();
  // An alert can only be added to a teacher who exists; the call doesn't create one.
  await expect(teachers.addDismissedChapterAlert("a")).rejects.toThrow("معلم یافت نشد");
  const teacher = await teachers.create({ fullName: "مریم کریمی", sex: "female", sexConfirmed: false });
  expect(teacher).toMatchObject({ id: "teacher" });
  // The false flag given at creation is not kept on the row.
  expect(teacher).not.toHaveProperty("sexConfirmed");

  // The calls overlap on purpose: if one wrote back an outdated list, an alert would be lost. The
  // repeated key adds no version either: 1 at creation, 2 and 3 for a and b, and 4 for the update
  // below.
  await Promise.all(["a", "b", "a"].map((key) => teachers.addDismissedChapterAlert(key)));
  await teachers.update({ id: "teacher", gradingScale: "numeric20" });
  const current = await teachers.getCurrent();
  expect(current).toMatchObject({
    dismissedChapterAlerts: ["a", "b"],
    gradingScale: "numeric20",
    version: 4,
  });
});

test("what stays on the device is written in read-only mode too, and never waits to be sent", async () => {
  // Turned on before the first write, so that everything below has to succeed in this mode.
  setReadOnlyMode(db.name, true);
  const subjects = new DexieSubjectRepository();
  const progress = new DexieTeachingProgressRepository();
  const worksheets = new DexieWorksheetRepository();

  const style = { color: "#2563eb", icon: "book" };
  const subject = await subjects.create({ name: "ریاضی", grade: 5, sortOrder: 1, ...style });
  const renamed = await subjects.update({ id: subject.id, name: "حساب" });
  expect(renamed).toMatchObject({ name: "حساب", version: 2 });
  expect(renamed).not.toHaveProperty("_dirty");
  expect(await subjects.getByGrade(5)).toEqual([renamed]);
  // A subject made through `create` doesn't count among the default subjects of its grade.
  expect(await subjects.getDefaultSubjects(5)).toEqual([]);

  const counts = { completedTopics: 1, targetTopics: 2, status: "behind" } as const;
  const row = await progress.create({ classroomId: "class", subjectId: "math", ...counts });
  await progress.update({ id: row.id, completedTopics: 2 });
  // The update names only the completed topics, and the row is found again by classroom and
  // subject.
  expect(await progress.getBySubject("class", "math")).toMatchObject({ completedTopics: 2, version: 2 });
  expect(await progress.getBySubject("class", "art")).toBeNull();

  const sheet = { grade: 5, subjectId: "math", chapterNumber: 1, lessonContentId: "topic", fileUrl: "" };
  // Added out of alphabetical order, so the chapter's list has to sort by title. The fourth sheet
  // below belongs to grade 4 and must stay out of the lists for grade 5.
  for (const title of ["گراف", "پایان", "ژرفا"]) await worksheets.create({ ...sheet, title });
  await worksheets.create({ ...sheet, title: "دیگر", grade: 4, lessonContentId: "other" });
  const chapter = await worksheets.getByChapter(5, "math", 1);
  expect(chapter.map(({ title }) => title)).toEqual(["پایان", "ژرفا", "گراف"]);
  expect(await worksheets.getByGrade(5)).toHaveLength(3);
  expect(await worksheets.getByLessonContentId("other")).toMatchObject({ title: "دیگر" });

  // The counter-check: a daily note is still refused, which proves that read-only mode was on
  // during the writes above.
  await expect(new DexieDailyNoteRepository().upsert("class", "2026-10-03", "")).rejects.toThrow(
    ReadOnlyModeError,
  );
});
