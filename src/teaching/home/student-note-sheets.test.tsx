import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { StudentNoteSheets } from "./student-note-sheets";

freshDatabase();

function Host() {
  const [open, setOpen] = useState(true);
  return <StudentNoteSheets open={open} onClose={() => setOpen(false)} />;
}

test("a note goes to the chosen student, and a tap beside the sheet doesn't throw it away", async () => {
  const classroom = await seedClassroom();
  const [student] = await seedStudents(classroom, 1, { firstName: "مریم", lastName: "نادری" });
  await adoptActiveClassroom(classroom.id);
  render(<Host />);
  await page.getByRole("button", { name: /مریم نادری/ }).click();
  const sheet = page.getByRole("dialog", { name: "یادداشت برای مریم نادری" });
  await sheet.getByRole("textbox").fill("امروز بلند خواند");
  // The list of students slides away with a scrim of its own.
  const scrims = () => document.querySelectorAll(".scrim");
  await expect.poll(() => scrims().length).toBe(1);
  await userEvent.click(scrims()[0] as Element, { position: { x: 20, y: 20 } });
  await sheet.getByRole("button", { name: "ثبت یادداشت" }).click();
  await expect.element(sheet).not.toBeInTheDocument();
  expect(await repositories.studentNote.getByStudentId(student?.id ?? "")).toMatchObject([
    { content: "امروز بلند خواند" },
  ]);
});
