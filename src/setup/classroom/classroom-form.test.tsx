import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { ClassroomForm } from "./classroom-form";

freshDatabase();
beforeEach(() => useOnboardingStore.getState().reset());

const button = (name: string) => page.getByRole("button", { name, exact: true });

test("what a secondary class lacked is not held against a primary one", async () => {
  render(<ClassroomForm />);
  await button("دهم").click();
  await button("ادامه").click();
  const complaint = page.getByText("دست‌کم یک درس را که خودت در این کلاس درس می‌دهی انتخاب کن");
  await expect.element(page.getByText("رشته را انتخاب کن", { exact: true })).toBeVisible();
  await button("هشتم").click();
  await button("ادامه").click();
  await expect.element(complaint).toBeVisible();
  await button("سوم").click();
  await expect.element(page.getByText("درس‌های من در این کلاس")).toBeVisible();
  await expect.element(complaint).not.toBeInTheDocument();
});

test("subjects that can't be read are no grade without subjects", async () => {
  const read = vi.spyOn(repositories.subject, "getByGrade").mockRejectedValue(new Error("gone"));
  onTestFinished(() => read.mockRestore());
  render(<ClassroomForm />);
  await button("سوم").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری درس‌ها");
});
