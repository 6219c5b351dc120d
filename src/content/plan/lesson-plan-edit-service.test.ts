import { expect, test } from "vitest";
import { blankDraft } from "@/content/model/lesson-plan-draft";
import { markSectionVersionNotified, readSeen } from "@/content/packages/content-marks";
import { db } from "@/store/core/db";
import type { LessonContent } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom } from "@/testing/seed";
import { seedTopics } from "@/testing/seed-topics";
import { lessonPlanEditService } from "./lesson-plan-edit-service";

freshDatabase();

const MATHS = "subj_g3_2";
const titled = (topic: string) => ({ ...blankDraft(), topic });
const stored = async (id: string) => db.lessonContent.get(id);
const inOrder = async () =>
  (await repositories.lessonContent.getByGradeSubject(3, MATHS)).map(({ topic }) => topic);

test("the first edit keeps the official plan, and a revert brings it back at the place that she chose", async () => {
  const [official] = await seedTopics(3, MATHS, [{ topic: "جمع", teachingMethod: "با چینه" }]);
  await lessonPlanEditService.saveDraft("جمع", titled(" جمع من "));
  const edited = await lessonPlanEditService.saveDraft("جمع", titled("باز هم جمع من"));
  expect(edited).toMatchObject({ topic: "باز هم جمع من", source: "local", editsByTeacher: true, _dirty: 1 });
  expect(edited.originalSnapshot).toMatchObject({ topic: "جمع", source: "package" });
  expect(lessonPlanEditService.canRevert(edited)).toBe(true);

  await lessonPlanEditService.reorderSessions(["دیگری", "جمع"]);
  const reverted = await lessonPlanEditService.revertToOriginal("جمع");
  const { version, updatedAt, ...fields } = official as LessonContent;
  expect(reverted).toMatchObject({ ...fields, editsByTeacher: false, teacherPlanOrder: 1 });
  expect(await stored("جمع")).toEqual(reverted);
  expect(reverted).not.toHaveProperty("originalSnapshot");
});

test("a topic of the syllabus that she has written herself is a plan; after a revert its section is offered again", async () => {
  await seedTopics(3, MATHS, [{ topic: "جمع", source: "index", isPlanAvailable: false, section: 2 }]);
  const installed = { grade: 3, section: 2, version: 4, topicCount: 1, installedAt: "" };
  await db.contentPackages.add({ id: "g3-s2", ...installed });
  markSectionVersionNotified(3, 2, 4);

  const moved = { ...titled("جمع من"), section: 5 };
  expect(await lessonPlanEditService.saveDraft("جمع", moved)).toMatchObject({ isPlanAvailable: true });
  expect(await lessonPlanEditService.revertToOriginal("جمع")).toMatchObject({
    isPlanAvailable: false,
    section: 2,
  });
  expect(await db.contentPackages.get("g3-s2")).toMatchObject({ version: 3 });
  expect(readSeen()).toEqual({});
});

test("whatever can't be done is told in a sentence, and changes nothing", async () => {
  const own = { topic: "مال من", source: "local" } as const;
  const before = await seedTopics(3, MATHS, ["جمع", own]);
  const { saveDraft, edit, revertToOriginal, removeSession, insertSessionAfter } = lessonPlanEditService;
  await expect(saveDraft("جمع", titled(" "))).rejects.toThrow("عنوان مبحث خالی است");
  await expect(edit("گم", {})).rejects.toThrow("محتوای درس یافت نشد");
  await expect(revertToOriginal("مال من")).rejects.toThrow(
    "این مبحث نسخه‌ی اصلی ندارد — در خود برنامه ساخته شده است",
  );
  await expect(removeSession("جمع")).rejects.toThrow(/از محتوای رسمی آمده/);
  await expect(insertSessionAfter("گم")).rejects.toThrow("مبحث مبنا یافت نشد");
  expect(await repositories.lessonContent.getByGradeSubject(3, MATHS)).toEqual(before);
});

test.each<[string, Partial<LessonContent>[], base: string, place: number]>([
  ["after the last topic", [{ planOrder: 3 }, { planOrder: 7 }], "1", 8],
  ["between two", [{ planOrder: 1 }, { planOrder: 3 }, { planOrder: 4 }], "1", 3.5],
  ["before one of hers", [{ planOrder: 3 }, { teacherPlanOrder: 3.5 }], "0", 3.25],
  ["where a topic has no place", [{ planOrder: undefined }, { planOrder: 5 }, { planOrder: 6 }], "1", 1.5],
  ["where two have the same place", [{ planOrder: 4 }, { teacherPlanOrder: 4 }], "0", 0.5],
])("a new topic %s follows its base", async (_, places, base, place) => {
  await seedTopics(
    3,
    MATHS,
    places.map((fields, index) => ({ topic: `${index}`, ...fields })),
  );
  const created = await lessonPlanEditService.insertSessionAfter(base);
  expect(created).toMatchObject({ teacherPlanOrder: place, planOrder: place, source: "local" });
  expect(created).not.toHaveProperty("editsByTeacher");
  const order = await inOrder();
  expect(order[order.indexOf(base) + 1]).toBe("مبحث تازه");
});

test("only a topic of her own that nothing refers to can be deleted", async () => {
  const here = await seedClassroom({ grade: 3 });
  const own = ["آزاد", "تدریس‌شده", "در آزمون", "در آزمون دیگر"];
  const topics = await seedTopics(3, MATHS, [
    "رسمی",
    ...own.map((topic) => ({ topic, source: "local" as const })),
  ]);
  const lesson = { subjectId: MATHS, date: "2026-10-03", completed: true };
  await repositories.lessonRecord.create({ ...lesson, classroomId: "other", lessonContentIds: ["تدریس‌شده"] });
  const exam = { subjectId: MATHS, date: "2026-10-03" };
  await repositories.exam.create({ ...exam, classroomId: here.id, lessonContentIds: ["در آزمون"] });
  await repositories.exam.create({ ...exam, classroomId: "other", lessonContentIds: ["در آزمون دیگر"] });

  const one = await Promise.all(topics.map((topic) => lessonPlanEditService.canDelete(topic)));
  const all = [...(await lessonPlanEditService.deleteVerdicts(topics)).values()];
  expect(one.map(({ ok }) => ok)).toEqual([false, true, false, false, true]);
  expect(all.map(({ ok }) => ok)).toEqual([false, true, false, false, true]);
  expect(one.map(({ reason }) => reason?.slice(0, 20))).toMatchObject({
    0: "این مبحث از محتوای ر",
    2: "این مبحث تدریس شده و",
    3: "این مبحث در یک آزمون",
  });
  await lessonPlanEditService.removeSession("آزاد");
  expect(await inOrder()).not.toContain("آزاد");
  await expect(lessonPlanEditService.removeSession("تدریس‌شده")).rejects.toThrow(one[2]?.reason);
});

test("a package that replaces her edits of a section spares her own topics and what other sections still have", async () => {
  await seedTopics(3, MATHS, [
    "رسمی",
    "ویرایش‌شده",
    "حذف‌شده از بسته",
    { topic: "از بخش دیگر", section: 4 },
    { topic: "به بخش دیگر" },
    { topic: "بی طرح درس", source: "index" },
    { topic: "مال من", source: "local" },
    { topic: "مال من، ذخیره‌نشده", source: "local" },
  ]);
  const edit = (id: string, section = 1) =>
    lessonPlanEditService.saveDraft(id, { ...titled(`${id}*`), section });
  for (const id of ["ویرایش‌شده", "حذف‌شده از بسته", "از بخش دیگر", "بی طرح درس", "مال من"]) await edit(id);
  await edit("به بخش دیگر", 4);

  const inPackage = new Set(["رسمی", "ویرایش‌شده", "به بخش دیگر"]);
  expect(await lessonPlanEditService.discardSectionEdits(3, 1, inPackage)).toEqual({
    reverted: 3,
    removed: 1,
    kept: 1,
  });
  expect(await inOrder()).toEqual([
    "رسمی",
    "ویرایش‌شده",
    "از بخش دیگر",
    "به بخش دیگر*",
    "بی طرح درس",
    "مال من*",
    "مال من، ذخیره‌نشده",
  ]);
  expect(await stored("از بخش دیگر")).toMatchObject({ section: 4 });
});
