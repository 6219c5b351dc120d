import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedSubjects } from "@/testing/seed";
import { ScheduleForm } from "./schedule-form";

freshDatabase();
beforeEach(() => useOnboardingStore.getState().reset());

const button = (name: string | RegExp) => page.getByRole("button", { name });
const alternation = () => page.getByRole("switch", { name: "برنامه‌ی من هفته‌درمیان است" });
const draft = () => useOnboardingStore.getState();
const parities = () => [...new Set(draft().schedule.map((row) => row.weekParity))];

async function open(grade: number) {
  await seedSubjects(grade);
  draft().setClassroom({ name: "امید", grade, academicYear: "۱۴۰۵-۱۴۰۶" });
  return render(<ScheduleForm />);
}

test("a grade with two official weeks opens alternating, and going back through the classroom step keeps it so", async () => {
  const { rerender } = await open(3);
  await expect.element(alternation()).toBeChecked();
  expect(parities()).toContain("even");
  await expect.poll(() => draft().classroom?.rotationParity).toBe("odd");

  rerender(null);
  const { rotationParity: _, ...classroom } = draft().classroom ?? { name: "", grade: 3, academicYear: "" };
  draft().setClassroom(classroom);
  rerender(<ScheduleForm />);
  await expect.element(alternation()).toBeChecked();
  await expect.poll(() => draft().classroom?.rotationParity).toBe("odd");
});

test("a hand that is faster than the suggestion doesn't lose it", async () => {
  const read = repositories.subject.getByGrade.bind(repositories.subject);
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  const reads = vi.spyOn(repositories.subject, "getByGrade");
  onTestFinished(() => reads.mockRestore());
  reads.mockImplementationOnce(read).mockImplementationOnce((grade) => released.then(() => read(grade)));
  await open(3);
  await expect.poll(() => reads.mock.calls.length).toBe(2);
  await alternation().click();
  release();
  await expect.poll(parities).toContain("even");
  await expect.element(alternation()).toBeChecked();
});

test("switching alternation off asks before lessons are dropped, and can be taken back", async () => {
  await open(3);
  await expect.element(alternation()).toBeChecked();
  const before = draft().schedule.filter((row) => row.weekParity !== "odd").length;
  await alternation().click();
  await button("انصراف").click();
  await expect.element(alternation()).toBeChecked();

  await alternation().click();
  await button("ادامه می‌دهم").click();
  await expect.element(alternation()).not.toBeChecked();
  await expect.poll(() => [parities(), draft().classroom?.rotationParity]).toEqual([[undefined], undefined]);

  await button("برگرداندن").click();
  await expect.element(alternation()).toBeChecked();
  expect(draft().schedule.filter((row) => row.weekParity === "even")).toHaveLength(before);
  await expect.poll(() => draft().classroom?.rotationParity).toBe("odd");
});

test("without a suggested week the editor is open at once", async () => {
  await open(8);
  await expect.element(page.getByText("برنامه هفتگی تنظیم شد")).toBeVisible();
  await expect.element(page.getByText("ریاضی: ۴ ساعت")).toBeVisible();
  await button(/^شنبه، زنگ ۱/).click();
  await page.getByRole("option", { name: "ریاضی" }).or(button("ریاضی")).first().click();
  await expect.element(button("شنبه، زنگ ۱: ریاضی")).toBeVisible();
  expect(draft().schedule).toMatchObject([{ dayOfWeek: 1, lessonOrder: 1 }]);
});
