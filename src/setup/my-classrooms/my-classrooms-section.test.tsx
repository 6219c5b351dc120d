import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { DeleteClassroomSheet } from "./delete-classroom-sheet";
import { MyClassroomsSection } from "./my-classrooms-section";

freshDatabase();
const button = (name: string) => page.getByRole("button", { name, exact: true });

test("a class is deleted once its name is typed, and a tap brings it back", async () => {
  const classroom = await seedClassroom({ name: "پنجم الف" });
  await seedAttendance(await seedStudents(classroom, 2), ["2026-11-08", "2026-11-09"]);
  await seedClassroom({ name: "ششم" });
  const onClose = vi.fn();
  const sheet = (open: boolean) => (
    <>
      <MyClassroomsSection />
      <DeleteClassroomSheet open={open} classroom={classroom} onClose={onClose} />
    </>
  );
  const { rerender } = render(sheet(true));
  const dialog = page.getByRole("dialog");
  await expect.element(dialog.getByText("۲ دانش‌آموز، ۲ روز حضور", { exact: true })).toBeVisible();
  const confirm = dialog.getByRole("button", { name: "حذف کلاس" });
  await expect.element(confirm).toBeDisabled();
  await dialog.getByRole("textbox").fill("پنجم  الف");

  const refuse = vi.spyOn(db.classrooms, "put").mockRejectedValueOnce(new Error("full"));
  await confirm.click();
  await expect.element(dialog.getByText("حذف ناموفق بود؛ چیزی عوض نشد. دوباره تلاش کن.")).toBeVisible();
  refuse.mockRestore();
  await confirm.click();
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  rerender(sheet(false));

  await button("کلاس‌های حذف‌شده (۱)").click();
  await expect.element(page.getByText("۲ دانش‌آموز، ۲ روز حضور، ۳۰ روز تا پاک‌شدن")).toBeVisible();
  await button("برگرداندن").click();
  await expect.element(page.getByRole("status")).toHaveTextContent("«پنجم الف» با همه‌ی سابقه‌اش برگشت.");
  expect(await repositories.student.getByClassroomId(classroom.id)).toHaveLength(2);
});

test("deleted classes that can't be read are not none", async () => {
  await seedClassroom();
  const read = vi.spyOn(db.classrooms, "toArray");
  read.mockImplementation(() => {
    throw new Error("gone");
  });
  render(<MyClassroomsSection />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری اطلاعات");
  read.mockRestore();
});

test("a class leaves the archive, and an earlier failure isn't shown for the next one", async () => {
  await seedClassroom({ name: "ششم" });
  const archivedAt = "2026-06-20T08:00:00.000Z";
  for (const name of ["چهارم", "پنجم"]) await seedClassroom({ name, archivedAt, isActive: false });
  render(<MyClassroomsSection />);
  await button("سال‌های قبل (۲)").click();
  const offer = button("برگرداندن از بایگانی");
  const dialog = page.getByRole("dialog");
  const refuse = vi.spyOn(repositories.classroom, "unarchive").mockRejectedValueOnce(new Error("full"));
  await offer.first().click();
  await dialog.getByRole("button", { name: "برگرداندن" }).click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("برگرداندن ناموفق بود — دوباره تلاش کن");
  refuse.mockRestore();
  await button("نه، بایگانی بماند").click();
  await expect.element(dialog).not.toBeInTheDocument();

  await offer.last().click();
  await expect.element(dialog.getByText(/دوباره کلاس جاری می‌شود/)).toBeVisible();
  await expect.element(dialog.getByRole("alert")).not.toBeInTheDocument();
  await dialog.getByRole("button", { name: "برگرداندن" }).click();
  await expect.element(button("سال‌های قبل (۱)")).toBeVisible();
});
