import { expect, test, vi } from "vitest";
import { switchActiveClassroom } from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import {
  loadRosterNames,
  shieldForeignNames,
  shieldForeignNamesFields,
  shieldForeignNamesList,
} from "./roster-names";

freshDatabase();

const TEXT = "مریم آمد. همه خوب بودند.";
const REST = "همه خوب بودند.";

test("only the students of the active classroom may be named, and a new one at once", async () => {
  await loadRosterNames();
  expect(shieldForeignNames(TEXT)).toBe(TEXT);

  const other = await seedClassroom();
  const classroom = await seedClassroom();
  await loadRosterNames();
  expect(shieldForeignNames(TEXT)).toBe(REST);
  expect(shieldForeignNamesList(["مریم آمد.", REST])).toEqual([REST]);
  const fields: { title: string; description?: string; pages: number } = { title: TEXT, pages: 3 };
  expect(shieldForeignNamesFields(fields)).toEqual({ title: REST, pages: 3 });

  await seedStudents(classroom, 1, { firstName: "مریم" });
  await loadRosterNames();
  expect(shieldForeignNames(TEXT)).toBe(TEXT);

  await switchActiveClassroom(other.id);
  await loadRosterNames();
  expect(shieldForeignNames(TEXT)).toBe(REST);
});

test("a roster that can't be read shields nothing", async () => {
  await seedClassroom();
  await loadRosterNames();
  vi.spyOn(repositories.student, "getByClassroomId").mockRejectedValueOnce(new Error("The disk is broken"));
  await loadRosterNames();
  expect(shieldForeignNames(TEXT)).toBe(TEXT);
});
