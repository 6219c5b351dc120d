import { expect, test } from "vitest";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { seedClassroom } from "@/testing/seed";
import { readGradingScale, readGradingSetting, setGradingScale } from "./grading-scale";

freshDatabase();

test("a secondary class is marked out of 20, whatever the teacher chose", async () => {
  await expect(setGradingScale("numeric20")).rejects.toThrow("معلم یافت نشد");
  await repositories.teacher.create({ fullName: "سارا کریمی" });
  const fifth = await seedClassroom({ grade: 5 });
  const eighth = await seedClassroom({ grade: 8 });

  await adoptActiveClassroom(fifth.id);
  expect(await readGradingScale()).toBe("descriptive4");
  await adoptActiveClassroom(eighth.id);
  expect(await readGradingScale()).toBe("numeric20");
  expect(await readGradingSetting()).toEqual({ scale: "descriptive4", activeIsSecondary: true });

  await setGradingScale("numeric20");
  await adoptActiveClassroom(fifth.id);
  expect(await readGradingScale()).toBe("numeric20");
});
