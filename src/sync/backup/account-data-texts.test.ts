import { expect, test } from "vitest";
import { accountActionErrorText, privacyStatusText, sideCountsText } from "./account-data-texts";

test.each([
  ["the server holds nothing", null, "فقط‌خواندنی است."],
  [
    "its last day is known",
    "2026-10-23T10:00:00+03:30",
    "فقط‌خواندنی است و نسخه‌ی سرور تا ۱ آبان ۱۴۰۵ پاک می‌شود.",
  ],
  ["it didn't say when", undefined, "فقط‌خواندنی است و نسخه‌ی سرور ظرف ۳۰ روز پاک می‌شود."],
  ["its answer can't be read", "soon", "فقط‌خواندنی است و نسخه‌ی سرور ظرف ۳۰ روز پاک می‌شود."],
])("a withdrawn account, %s", (_, purgeAfter, end) => {
  expect(privacyStatusText({ withdrawn: true, purgeAfter })).toBe(
    `نگهداری روی سرور را پس گرفته‌ای؛ این گوشی ${end}`,
  );
});

test("counts are written in Persian digits, and a code from elsewhere has no sentence", () => {
  expect(sideCountsText({ classrooms: 2, students: 57 })).toBe("۲ کلاس، ۵۷ دانش‌آموز");
  expect(accountActionErrorText("busy")).toContain("سرور هنوز مشغول است");
  expect(accountActionErrorText("toString")).toBeUndefined();
});
