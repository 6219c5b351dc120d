import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { BehaviorReportPage } from "./behavior-report-page";

freshDatabase();

test("whoever has most negative points stands first, and a point after midnight belongs to the new day", async () => {
  const classroom = await seedClassroom();
  const [calm, loud] = await seedStudents(classroom, 3);
  const note = (studentId = "", type: "negative" | "general", date: string) =>
    repositories.studentNote.create({ studentId, title: "", content: "", type, date });
  await note(loud?.id, "negative", "2026-11-08T20:50:00.000Z");
  await note(calm?.id, "general", "2026-11-07T08:00:00.000Z");
  render(<BehaviorReportPage />);
  const rows = page.getByRole("listitem");
  await expect.element(rows.first()).toHaveTextContent("۱زهرا حسینیآخرین رویداد: ۱۸ آبان-۱");
  await expect.element(rows.nth(1)).toHaveTextContent("۲محمدامین احمدیثبتی نشده");
  await expect.element(rows.nth(2)).toHaveTextContent("۳علی محمدیآخرین رویداد: ۱۶ آبان۱ یادداشت");
  await expect.element(page.getByRole("link").first()).toHaveAttribute("href", `/student?id=${loud?.id}`);
});
