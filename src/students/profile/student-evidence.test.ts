import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Exam, LessonContent } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { loadPreviousYears } from "./previous-years";
import { loadStudentEvidence } from "./student-evidence";

freshDatabase();

async function seedStudent() {
  const classroom = await seedClassroom({ grade: 4 });
  const subjects = await seedSubjects(4);
  const [student] = await seedStudents(classroom, 1);
  if (!student) throw new Error("No student");
  const examOf = (classroomId: string, place: number, date: string, objectives?: Exam["objectives"]) =>
    repositories.exam.create({ classroomId, subjectId: `subj_g4_${place}`, date, objectives });
  return { classroom, subjects, student, examOf };
}

test("only exams of the student's classroom count, each once, with what is known of its objectives", async () => {
  const { classroom, student, examOf } = await seedStudent();
  const lesson = { id: "lesson", grade: 4, subjectId: "subj_g4_2", topic: "کسرها", chapterNumber: 2 };
  await db.lessonContent.add({
    ...createBaseEntity(),
    ...lesson,
    sessionObjectives: ["جمع کسرها", "ضرب کسرها"],
  } as Partial<LessonContent> as LessonContent);
  const rated = { text: "تفریق کسرها", topic: "کسر", chapterNumber: 1 };
  const exam = await examOf(classroom.id, 2, "2026-11-01", { "lesson:1": rated, "gone:0": rated });
  const deleted = await examOf(classroom.id, 1, "2026-11-05");
  const foreign = await examOf("elsewhere", 1, "2026-11-06");
  const result = (examId: string, id: string) => ({
    ...createBaseEntity(),
    id,
    examId,
    studentId: student.id,
    level: "good" as const,
    expectationLevels: {
      "lesson:0": "veryGood",
      "lesson:1": "good",
      "gone:0": "good",
      "gone:1": "good",
    } as const,
  });
  await db.examResults.bulkAdd([
    result(exam.id, "1"),
    result(exam.id, "2"),
    result(deleted.id, "3"),
    result(foreign.id, "4"),
  ]);
  await repositories.exam.delete(deleted.id);

  const evidence = await loadStudentEvidence(student.id);
  expect(evidence?.examWithResults).toEqual([
    {
      exam,
      result: expect.objectContaining({ id: "1" }),
      expectationDetails: [
        { key: "lesson:0", level: "veryGood", text: "جمع کسرها", topic: "کسرها", chapterNumber: 2 },
        // As it was rated, whatever has become of the plan.
        { key: "lesson:1", level: "good", ...rated },
        { key: "gone:0", level: "good", ...rated },
      ],
    },
  ]);
  expect(evidence?.events.map(({ id }) => id)).toEqual(["assessment:2", "assessment:1"]);
  expect(evidence?.lastAssessedDate).toBe("2026-11-01");
  expect(evidence?.involvedSubjects.map(({ name }) => name)).toEqual(["ریاضی"]);
});

test("a deleted student has no profile", async () => {
  const { student } = await seedStudent();
  await repositories.student.delete(student.id);
  expect(await loadStudentEvidence(student.id)).toBeUndefined();
  expect(await loadPreviousYears(student.id)).toEqual([]);
});

test("other school years of the same person, the latest first", async () => {
  const { classroom, student, examOf } = await seedStudent();
  const yearOf = async (yearStart: number, fields = {}) => {
    const year = await seedClassroom({ yearStart, isActive: false, ...fields });
    const [row] = await seedStudents(year, 1, { personId: student.personId });
    return { year, id: row?.id ?? "" };
  };
  const first = await yearOf(1403);
  const second = await yearOf(1404, { archivedAt: "2026-08-30T08:00:00.000Z" });
  const gone = await yearOf(1402);
  await repositories.classroom.delete(gone.year.id);

  const exam = await examOf(first.year.id, 1, "2024-11-01");
  await repositories.examResult.create({ examId: exam.id, studentId: first.id, level: "needsEffort" });
  await repositories.attendance.bulkSave(
    (["present", "absent", "absent"] as const).map((status, index) => ({
      classroomId: first.year.id,
      studentId: first.id,
      date: `2024-11-0${index + 1}`,
      status,
    })),
  );

  const [latest, earliest, ...others] = await loadPreviousYears(student.id);
  expect(others).toEqual([]);
  expect(latest).toMatchObject({ studentId: second.id, archived: true, assessments: { total: 0 } });
  expect(earliest).toMatchObject({
    studentId: first.id,
    archived: false,
    attendance: { present: 1, absent: 2, late: 0 },
    assessments: { total: 1, byLevel: { needsEffort: 1, good: 0 } },
  });
  // Whoever looks at an earlier year finds the way back to this one.
  expect((await loadPreviousYears(first.id)).map(({ classroomId }) => classroomId)).toEqual([
    classroom.id,
    second.year.id,
  ]);
});
