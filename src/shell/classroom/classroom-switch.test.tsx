import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { getActiveClassroomId } from "./active-classroom";
import { ActiveClassroomChip } from "./active-classroom-chip";
import { ClassroomGroupedList } from "./classroom-grouped-list";
import { ClassroomSchoolBadge } from "./classroom-school-badge";
import { getPendingWork } from "./pending-work";
import { studentSchoolBadge } from "./student-school-badge";
import { useActiveClassroom } from "./use-active-classroom";
import { usePendingWork } from "./use-pending-work";

freshDatabase();
afterEach(() => vi.restoreAllMocks());

const ARCHIVED = "2026-09-01T00:00:00.000Z";
const button = (name: string | RegExp) => page.getByRole("button", { name });
const sheet = (name: string) => page.getByRole("dialog", { name });

/** A screen with unsaved input, as far as a switch is concerned. */
function Screen({ work = "" }: { work?: string }) {
  const { classroom } = useActiveClassroom();
  usePendingWork(work !== "", "form", work);
  return classroom && <ActiveClassroomChip title={classroom.name} />;
}

test("one classroom is a plain label, a second one makes it the way to the other", async () => {
  await seedClassroom({ name: "امید" });
  render(<Screen />);
  await expect.element(page.getByText("امید")).toBeVisible();
  await expect.element(button("تعویض کلاس")).not.toBeInTheDocument();

  const { id } = await seedClassroom({ name: "دانش", isActive: false });
  await button("تعویض کلاس").click();
  await button(/امید/).last().click();
  await expect.element(sheet("کلاس‌های من")).not.toBeInTheDocument();
  expect(await getActiveClassroomId()).not.toBe(id);

  await button("تعویض کلاس").click();
  await button(/دانش/).click();
  await expect.element(button("تعویض کلاس")).toHaveTextContent("دانش");
  expect(await getActiveClassroomId()).toBe(id);
});

test("unsaved work is abandoned only when the teacher says so", async () => {
  const { id } = await seedClassroom({ name: "امید" });
  const next = await seedClassroom({ name: "دانش", isActive: false });
  render(<Screen work="تکلیف ثبت‌نشده" />);
  await button("تعویض کلاس").click();
  await button(/دانش/).click();
  const question = sheet("کار ناتمام");
  await expect
    .element(question)
    .toHaveTextContent("تکلیف ثبت‌نشده هنوز ثبت نشده است. با تعویض کلاس، این کار ناتمام رها می‌شود.");
  await expect.element(question).toHaveTextContent("می‌خواهی به کلاس «دانش» بروی؟");
  await button("بمان").click();
  expect(await getActiveClassroomId()).toBe(id);

  await button(/دانش/).click();
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  expect(await getActiveClassroomId()).toBe(id);

  await button("تعویض کلاس").click();
  await expect.element(sheet("کلاس‌های من")).toBeVisible();
  await button(/دانش/).click();
  await button("تعویض کن").click();
  await expect.poll(getActiveClassroomId).toBe(next.id);
});

test("a failed switch says so, keeps the old classroom and can be tried again", async () => {
  await seedClassroom({ name: "امید" });
  const next = await seedClassroom({ name: "دانش", isActive: false });
  render(<Screen />);
  await button("تعویض کلاس").click();
  vi.spyOn(repositories.appSettings, "inActiveClassroomTransaction").mockRejectedValueOnce(new Error("full"));
  await button(/دانش/).click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("تعویض کلاس ناموفق بود — دوباره تلاش کن");
  expect(await getActiveClassroomId()).not.toBe(next.id);
  await button(/دانش/).click();
  await expect.poll(getActiveClassroomId).toBe(next.id);
});

test("pending work ends with its condition, its label and its screen", () => {
  const labels = () => getPendingWork().map(({ label }) => label);
  const { rerender } = render(<Screen work="جلسه" />);
  expect(labels()).toEqual(["جلسه"]);
  rerender(<Screen work="تکلیف" />);
  expect(labels()).toEqual(["تکلیف"]);
  rerender(<Screen />);
  expect(labels()).toEqual([]);
  rerender(<Screen work="جلسه" />);
  rerender(null);
  expect(labels()).toEqual([]);
});

test("classrooms of earlier years are folded away unless the active one is among them", async () => {
  const current = await seedClassroom({ name: "امید" });
  const old = await seedClassroom({ name: "قدیم", isActive: false, yearStart: 1404, archivedAt: ARCHIVED });
  const list = (activeId: string) => (
    <ClassroomGroupedList
      key={activeId}
      classrooms={[old, current]}
      activeId={activeId}
      disabled={false}
      archivedAction={(classroom) => <i>برگرداندن {classroom.name}</i>}
    />
  );
  const { rerender } = render(list(current.id));
  const fold = button("سال‌های قبل (۱)");
  await expect.element(fold).toHaveAttribute("aria-expanded", "false");
  await expect.element(page.getByText("قدیم")).not.toBeInTheDocument();
  await expect.element(button(/امید/)).not.toBeInTheDocument();

  rerender(list(old.id));
  await expect.element(fold).toHaveAttribute("aria-expanded", "true");
  await expect.element(page.getByText("پایه ۵ — ۱۴۰۴-۱۴۰۵ · بایگانی، فقط‌خواندنی")).toBeVisible();
  await expect.element(page.getByText("برگرداندن قدیم")).toBeVisible();
  await fold.click();
  await expect.element(page.getByText("برگرداندن قدیم")).not.toBeInTheDocument();
});

const link = {
  organizationId: "school",
  orgClassroomId: "1",
  organizationName: "دبستان مهر",
  linkId: "l",
  assignmentId: "a",
  kind: "homeroom",
  linkedAt: "2026-09-01",
} as const;
const linked = (fields: object = {}): Pick<Classroom, "schoolLink"> => ({
  schoolLink: { ...link, ...fields },
});

test.each([
  ["an active link", linked(), "از طرف دبستان مهر"],
  ["a school without a name", linked({ organizationName: "" }), "از طرف مدرسه"],
  ["a cut link", linked({ unlinkedAt: "2026-10-01" }), "پیوند مدرسه قطع شد"],
  ["no link", {}, ""],
])("school badge of a classroom: %s", (_, classroom, text) => {
  expect(render(<ClassroomSchoolBadge classroom={classroom} />).container.textContent).toBe(text);
});

test("a school's long name is cut, and its classroom's row stays within the list", async () => {
  const organizationName = "مجتمع آموزشی غیردولتی دخترانه‌ی نرگس، واحد شماره‌ی دو";
  const classroom = await seedClassroom(linked({ organizationName }));
  render(
    <div className="grid" style={{ width: 320 }}>
      <ClassroomGroupedList classrooms={[classroom]} activeId={classroom.id} disabled={false} />
    </div>,
  );
  await expect.poll(() => page.getByRole("listitem").element().getBoundingClientRect().width).toBe(320);
});

const student = (fields: object) => ({
  schoolLink: { organizationId: "school", orgStudentId: "1", ...fields },
});

test.each([
  ["listed", linked(), student({}), undefined],
  ["unknown to the school", linked(), {}, "در فهرست مدرسه نیست"],
  ["of another school", linked(), student({ organizationId: "other" }), "در فهرست مدرسه نیست"],
  ["gone", linked(), student({ departed: "left" }), "در فهرست مدرسه نیست"],
  ["in another class", linked(), student({ departed: "moved" }), "به کلاس دیگری از مدرسه رفت"],
  ["in a classroom without a link", {}, {}, undefined],
  ["in a classroom with a cut link", linked({ unlinkedAt: "2026-10-01" }), {}, undefined],
])("school badge of a student: %s", (_, classroom, pupil, text) => {
  expect(studentSchoolBadge(pupil, classroom)).toBe(text);
});
