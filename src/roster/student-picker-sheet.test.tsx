import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { behaviorService } from "./behavior-service";
import { StudentPickerSheet } from "./student-picker-sheet";

freshDatabase();

test("whoever most needs attention stands first, and a tap tells who it is", async () => {
  const classroom = await seedClassroom();
  await adoptActiveClassroom(classroom.id);
  const add = (lastName: string, isActive = true) =>
    seedStudents(classroom, 1, { firstName: "زهرا", lastName, isActive });
  await add("احمدی");
  const [needy] = await add("یوسفی");
  await add("رفته", false);
  await behaviorService.addNegativePoint(needy?.id ?? "");

  const select = vi.fn();
  render(<StudentPickerSheet open onClose={() => {}} onSelect={select} />);
  const rows = page.getByRole("listitem");
  await expect.element(rows.first()).toHaveTextContent("زهرا یوسفی");
  expect(rows.all()).toHaveLength(2);
  await rows.first().getByRole("button").click();
  expect(select).toHaveBeenCalledWith(needy?.id, "زهرا یوسفی");
});
