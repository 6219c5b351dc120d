import { expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { behaviorReasonStore, DEFAULT_BEHAVIOR_REASONS, sanitizeReasonList } from "./behavior-reasons";

freshDatabase();

test("a stored list is cleaned, whatever wrote it", () => {
  const stored = [
    { id: "a", label: "  تأخير   در كلاس ", icon: "clock" },
    { id: "b", label: "تأخیر در کلاس", icon: "clock" },
    { id: "a", label: "دیگر", icon: "clock" },
    { label: "بی شناسه" },
    { id: "c", label: "x".repeat(70), icon: "skull" },
    "no object",
  ];
  expect(sanitizeReasonList(stored, "negative")).toEqual([
    { id: "a", label: "تأخیر در کلاس", icon: "clock" },
    { id: "c", label: "x".repeat(60), icon: "flag" },
  ]);
  expect(sanitizeReasonList({ length: 3 }, "positive")).toEqual([]);
  const many = Array.from({ length: 30 }, (_, index) => ({
    id: `${index}`,
    label: `${index}`,
    icon: "star",
  }));
  expect(sanitizeReasonList(many, "positive")).toHaveLength(20);
});

test("a stage has the built-in reasons until its lists are saved, even as empty ones", async () => {
  const empty = { positive: [], negative: [] };
  await expect(behaviorReasonStore.save("elementary", empty)).rejects.toThrow("معلم یافت نشد");
  await repositories.teacher.create({ fullName: "سارا کریمی" });
  expect(await behaviorReasonStore.load("elementary")).toEqual(DEFAULT_BEHAVIOR_REASONS.elementary);
  await behaviorReasonStore.save("elementary", empty);
  expect(await behaviorReasonStore.load("elementary")).toEqual(empty);

  await behaviorReasonStore.save("secondary", DEFAULT_BEHAVIOR_REASONS.secondary);
  expect(await behaviorReasonStore.load("elementary")).toEqual(empty);
});
