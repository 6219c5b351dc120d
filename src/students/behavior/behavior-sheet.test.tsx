import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { adoptActiveClassroom } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { createAttendanceDay } from "@/students/attendance/attendance-day";
import { unsavedMarks } from "@/students/attendance/unsaved-marks";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { until } from "@/testing/until";
import { behaviorReasonStore, DEFAULT_BEHAVIOR_REASONS } from "./behavior-reasons";
import { BehaviorSheet } from "./behavior-sheet";

freshDatabase();
let ali: string;

beforeEach(async () => {
  await repositories.teacher.create({ fullName: "سارا کریمی" });
  const classroom = await seedClassroom({ grade: 5 });
  await adoptActiveClassroom(classroom.id);
  const [first] = await seedStudents(classroom, 1, { firstName: "علی", lastName: "احمدی" });
  ali = first?.id ?? "";
  const others = await seedStudents(classroom, 2);
  await seedAttendance(others, [getTodayString()], [others[0]?.id ?? ""]);
});

const button = (name: string | RegExp) => page.getByRole("button", { name });
const notes = () => db.studentNotes.filter((note) => !note.deletedAt).toArray();

test("a chosen reason stays while names are tapped, and each kind keeps its own", async () => {
  render(<BehaviorSheet open onClose={() => {}} />);
  await button("کمک به هم‌کلاسی").click();
  await button("ثبت برای علی احمدی").click();
  await expect.element(page.getByText("ثبت شد")).toBeVisible();
  expect(await notes()).toMatchObject([{ studentId: ali, type: "positive", content: "کمک به هم‌کلاسی" }]);
  await expect.element(page.getByRole("img", { name: "۱ امتیاز مثبت" })).toBeVisible();

  await button(/^منفی$/).click();
  await expect.element(button("ثبت برای علی احمدی")).not.toBeInTheDocument();
  await button("دلیل دیگر…").click();
  await page.getByRole("textbox", { name: "علت امتیاز" }).fill("دیر آمد");
  await button("ثبت برای علی احمدی").click();
  await until(async () => expect(await notes()).toHaveLength(2));
  expect((await notes()).find(({ type }) => type === "negative")).toMatchObject({ content: "دیر آمد" });
});

test("by keyboard the focus stays with the student after a point", async () => {
  render(<BehaviorSheet open onClose={() => {}} />);
  const points = page.getByRole("group", { name: "علی احمدی" });
  await expect.element(points).toBeVisible();
  const row = points.element().closest("li");
  (points.getByRole("button", { name: "امتیاز منفی" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await until(async () => expect(await notes()).toHaveLength(1));
  await expect.element(points).toBeVisible();
  expect(document.activeElement).toBe(row);
});

test("everybody present gets a point and gives it back", async () => {
  render(<BehaviorSheet open onClose={() => {}} />);
  await button(/به همه‌ی حاضران/).click();
  await expect.element(page.getByText(/به ۲ دانش‌آموز ۱\+ بی دلیل ثبت شود؟/)).toBeVisible();
  await button("ثبت برای همه").click();
  await expect.element(page.getByText("به ۲ نفر ۱+ ثبت شد")).toBeVisible();
  expect(await notes()).toHaveLength(2);
  await button("برگرداندن").click();
  await until(async () => expect(await notes()).toEqual([]));
  await expect.element(page.getByRole("img", { name: /امتیاز مثبت/ })).not.toBeInTheDocument();
});

test("whoever is marked absent gets no point for being present, also while the day isn't saved", async () => {
  await db.attendance.clear();
  const day = createAttendanceDay(getTodayString());
  onTestFinished(day.subscribe(() => {}));
  await until(() => expect(day.getSnapshot().isLoading).toBe(false));
  day.toggleStatus(ali);
  render(<BehaviorSheet open onClose={() => {}} />);
  await button(/به همه‌ی حاضران/).click();
  await expect.element(page.getByText(/به ۲ دانش‌آموز ۱\+ بی دلیل ثبت شود؟/)).toBeVisible();
});

test("whoever was marked absent before a reload or in another tab gets no point either", async () => {
  const { classroomId = "" } = (await db.students.get(ali)) ?? {};
  await db.attendance.clear();
  unsavedMarks.write({ classroomId, date: getTodayString() }, new Map([[ali, { status: "absent" }]]));
  render(<BehaviorSheet open onClose={() => {}} />);
  await button(/به همه‌ی حاضران/).click();
  await expect.element(page.getByText(/به ۲ دانش‌آموز ۱\+ بی دلیل ثبت شود؟/)).toBeVisible();
});

test("an undo that is refused says so and leaves the totals true", async () => {
  render(<BehaviorSheet open onClose={() => {}} />);
  await button(/به همه‌ی حاضران/).click();
  await button("ثبت برای همه").click();
  await expect.element(button("برگرداندن")).toBeVisible();
  setReadOnlyMode(db.name, true);
  await button("برگرداندن").click();
  await expect.element(page.getByText("برگرداندن انجام نشد.")).toBeVisible();
  await expect.element(page.getByRole("img", { name: "۱ امتیاز مثبت" }).first()).toBeVisible();
});

test("a list that can't be read is no empty class", async () => {
  const refuse = vi.spyOn(repositories.student, "getByClassroomId").mockRejectedValue(new Error("closed"));
  render(<BehaviorSheet open onClose={() => {}} />);
  await expect.element(page.getByText("خطا در بارگذاری دانش‌آموزان")).toBeVisible();
  refuse.mockRestore();
});

test("a new reason is refused when it is there, and chosen from then on when it is new", async () => {
  render(<BehaviorSheet open onClose={() => {}} />);
  await button("افزودن دلیل").click();
  const field = page.getByRole("textbox", { name: "دلیل تازه" });
  await field.fill("رعايت   ادب");
  await button("افزودن به انتهای فهرست").click();
  await expect.element(page.getByText("این دلیل خالی است یا در فهرست هست.")).toBeVisible();
  await field.fill("کمک در کتابخانه");
  await button(/^مثبت$/)
    .last()
    .click();
  await button("افزودن به انتهای فهرست").click();
  await expect.element(field).toHaveValue("");
  await expect.element(button("ویرایش: کمک در کتابخانه")).toBeVisible();
  expect((await repositories.teacher.getCurrent())?.behaviorReasons?.elementary?.positive).toHaveLength(7);
});

test("a new reason leaves those alone that are added elsewhere while the list is open", async () => {
  render(<BehaviorSheet open onClose={() => {}} />);
  await button("افزودن دلیل").click();
  await expect.element(button("ویرایش: رعایت ادب")).toBeVisible();
  const { positive } = DEFAULT_BEHAVIOR_REASONS.elementary;
  const elsewhere = { id: "t-elsewhere", label: "آوردن گل", icon: "leaf" };
  await behaviorReasonStore.save("elementary", { positive: [...positive, elsewhere], negative: [] });
  await expect.element(button("ویرایش: آوردن گل")).toBeVisible();
  await page.getByRole("textbox", { name: "دلیل تازه" }).fill("کمک در کتابخانه");
  await button("افزودن به انتهای فهرست").click();
  await expect.element(button("ویرایش: کمک در کتابخانه")).toBeVisible();
  expect((await behaviorReasonStore.load("elementary")).positive).toHaveLength(positive.length + 2);
});

test("the button that deletes a reason is another one than asked, so the second of two quick taps doesn't count", async () => {
  render(<BehaviorSheet open onClose={() => {}} />);
  await button("افزودن دلیل").click();
  await button("ویرایش: رعایت ادب").click();
  const question = button("حذف: رعایت ادب").element();
  await button("حذف: رعایت ادب").click();
  await expect.element(button("حذف شود")).toBeVisible();
  expect(question.isConnected).toBe(false);
});
