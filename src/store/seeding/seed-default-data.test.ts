import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import type { LessonContent } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { DEFAULT_SUBJECTS } from "@/store/rules/default-subjects";
import { freshDatabase } from "@/testing/database";
import { SUBJECT_COUNTS, seedDefaultData } from "./seed-default-data";

freshDatabase();

const settings = repositories.appSettings;

test("a first start brings every subject under its fixed id", async () => {
  await seedDefaultData();
  expect(await db.subjects.count()).toBe(285);
  const idsOf = async (grade: number) => {
    const rows = await db.subjects.where("grade").equals(grade).sortBy("sortOrder");
    return rows.filter(({ branch }) => !branch || branch === "exp").map(({ id, name }) => `${id} ${name}`);
  };
  expect((await idsOf(6)).slice(5)).toEqual([
    "subj_g6_6 مطالعات اجتماعی",
    "subj_g6_7 هنر",
    "subj_g6_8 ورزش",
    "subj_g6_9 تفکر و پژوهش",
    "subj_g6_10 کار و فناوری",
  ]);
  expect((await idsOf(9)).at(11)).toBe("subj_g9_12 آمادگی دفاعی");
  expect((await idsOf(12)).at(-1)).toMatch(/^subj_g12_exp_13 /);
  expect(await db.subjects.get("subj_g3_5")).toMatchObject({
    color: "#7c3aed",
    icon: "star",
    isDefault: true,
    version: 1,
  });
});

test("the counts that the start goes by are those of the list", () => {
  const ids = Object.entries(SUBJECT_COUNTS).flatMap(([group, count]) =>
    Array.from({ length: count }, (_, index) => `subj_${group}_${index + 1}`),
  );
  expect(ids).toEqual(DEFAULT_SUBJECTS.map(({ id }) => id));
});

test("a complete list stays as it is, one with a gap is written anew", async () => {
  await seedDefaultData();
  await db.subjects.update("subj_g1_1", { deletedAt: "2026-10-01T00:00:00.000Z" });
  await seedDefaultData();
  expect((await db.subjects.get("subj_g1_1"))?.deletedAt).not.toBeNull();
  await db.subjects.delete("subj_g12_isl_16");
  await seedDefaultData();
  expect(await db.subjects.count()).toBe(285);
  expect((await db.subjects.get("subj_g1_1"))?.deletedAt).toBeNull();
});

test("several tabs at a first start bring the list once, and none of them fails", async () => {
  await Promise.all(Array.from({ length: 8 }, seedDefaultData));
  expect(await db.subjects.count()).toBe(285);
});

test("lesson content of early versions goes, that of packages stays", async () => {
  const content = (id: string, source: string) => ({ id, source }) as LessonContent;
  const seedContent = () => db.lessonContent.bulkPut([content("old", "bundled"), content("new", "package")]);
  const ids = () => db.lessonContent.toCollection().primaryKeys();

  await seedContent();
  await seedDefaultData();
  expect(await ids()).toEqual(["new"]);
  expect(await settings.getSettings()).toBeNull();

  await settings.create({ contentSeedVersion: 3 });
  await seedContent();
  await seedDefaultData();
  expect(await ids()).toEqual(["new"]);
  expect((await settings.getSettings())?.contentSeedVersion).toBe(4);

  await seedContent();
  await seedDefaultData();
  expect(await ids()).toEqual(["new", "old"]);
});
