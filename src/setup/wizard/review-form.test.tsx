import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { ReviewForm } from "./review-form";

freshDatabase();

test("what was saved stays in sight until the next page is there", async () => {
  installServer();
  const { setTeacher, setClassroom, setStudents } = useOnboardingStore.getState();
  setTeacher({ fullName: "سارا کریمی", sex: "female", sexConfirmed: true });
  setClassroom({ name: "مهربانی", grade: 3, academicYear: "۱۴۰۵-۱۴۰۶" });
  setStudents([{ firstName: "مریم", lastName: "نادری" }]);
  const { hook, history } = memoryLocation({ path: "/onboarding/review", record: true });
  render(
    <Router hook={hook}>
      <ReviewForm />
    </Router>,
  );
  await page.getByRole("button", { name: "شروع استفاده از دورویک معلم" }).click();
  await expect.poll(() => history).toEqual(["/home"]);
  expect(useOnboardingStore.getState().classroom).toBeUndefined();
  await expect.element(page.getByText("سارا کریمی")).toBeVisible();
  await expect.element(page.getByText("۱ دانش‌آموز")).toBeVisible();
});
