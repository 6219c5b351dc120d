import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { homeworkService } from "@/assessment/homework-service";
import { behaviorService } from "@/roster/behavior-service";
import type { Classroom, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { seedAttendance, seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { until } from "@/testing/until";
import { ParentMessageSheet, type ParentMessageSheetProps } from "./parent-message-sheet";

freshDatabase();

const TODAY = "2026-11-09";
let server: ReturnType<typeof installServer>;
let classroom: Classroom;
let student: Student;

beforeEach(async () => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  fixClock(`${TODAY}T08:00:00+03:30`);
  server = installServer();
  classroom = await seedClassroom({ grade: 5 });
  await seedSubjects(5);
  const [first] = await seedStudents(classroom, 1, { firstName: "پریسا", lastName: "نادری" });
  if (!first) throw new Error("No student");
  student = first;
  await repositories.appSettings.patch({ aiSensitiveDataConsent: true });
});

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const editor = () => page.getByRole("textbox", { name: "متن پیام" });
const says = (text: string) => server.answer("POST /ai/generate", () => ({ text }));
const prompts = () => server.bodiesOf("POST /ai/generate").map(({ prompt }) => prompt as string);

function open(props: Partial<ParentMessageSheetProps> = {}) {
  render(
    <ParentMessageSheet
      open
      studentId={student.id}
      studentName="پریسا نادری"
      onClose={() => {}}
      {...props}
    />,
  );
}

async function seedProgress() {
  await repositories.teacher.create({ fullName: "مریم احمدی" });
  await repositories.teacher.patch({ gradingScale: "numeric20" });
  await repositories.classroomQuestion.create({
    classroomId: classroom.id,
    studentId: student.id,
    subjectId: "subj_g5_2",
    date: TODAY,
    performanceLevel: "veryGood",
    score: 17.5,
  });
}

test("a message about her progress is written from the records, corrected, stored and copied", async () => {
  await seedProgress();
  const copied = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  says("متن پیام: پریسا جان خوب پیش می‌رود. کامران هم خوب بود.");
  const onClose = vi.fn();
  open({ onClose });
  await button(/^پیشرفت/).click();
  await expect.element(editor()).toHaveValue("پریسا جان خوب پیش می‌رود.");
  expect(prompts()[0]).toContain("۱۷٫۵ از ۲۰");

  await userEvent.fill(editor(), "پریسا جان عالی است.");
  // A thumb strays beside the sheet.
  await userEvent.click(document.querySelector(".scrim") as Element, { position: { x: 20, y: 20 } });
  expect(onClose).not.toHaveBeenCalled();
  await button("کپی برای ارسال").click();
  await expect.element(button("کپی شد")).toBeVisible();
  expect(copied).toHaveBeenCalledWith("پریسا جان عالی است.");
  expect(await repositories.parentMessage.getByStudent(student.id)).toMatchObject([
    {
      classroomId: classroom.id,
      messageType: "progress",
      content: "پریسا جان عالی است.",
      generatedByAI: true,
    },
  ]);
});

test("a reply that names only strangers is an error and leaves the draft", async () => {
  await seedProgress();
  says("پریسا جان خوب است.");
  open();
  await button(/^پیشرفت/).click();
  await userEvent.fill(editor(), "متن خودم");
  says("کامران خوب است.");
  await button("تولید مجدد با AI").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("پاسخ AI قابل خواندن نبود");
  await expect.element(editor()).toHaveValue("متن خودم");
});

test("a late reply doesn't land under another type", async () => {
  await seedProgress();
  await behaviorService.addPositivePoint(student.id);
  let answerLate = (_: object) => {};
  server.answer("POST /ai/generate", () => new Promise<object>((resolve) => (answerLate = resolve)));
  open();
  await button(/^پیشرفت/).click();
  await until(() => expect(prompts()).toHaveLength(1));
  await button("تغییر نوع").click();
  says("رفتارش خوب است.");
  await button(/^رفتار/).click();
  await expect.element(editor()).toHaveValue("رفتارش خوب است.");
  answerLate({ text: "پیشرفتش خوب است." });
  await until(() => expect(localStorage.getItem("ai_daily_calls_count")).toBe("2"));
  await expect.element(editor()).toHaveValue("رفتارش خوب است.");
});

test("without consent nothing leaves the phone until she gives it", async () => {
  await repositories.appSettings.patch({ aiSensitiveDataConsent: false });
  await seedAttendance([student], [TODAY], [student.id]);
  says("امروز غایب بود.");
  open();
  await button(/^غیبت/).click();
  await expect.element(page.getByText(/^برای نوشتن پیام درباره‌ی پریسا،/)).toBeVisible();
  expect(prompts()).toEqual([]);
  await page.getByRole("checkbox").click();
  await button("اجازه می‌دهم و ادامه").click();
  await expect.element(editor()).toHaveValue("امروز غایب بود.");
});

test("the homework is the latest that she was given, in her own class", async () => {
  const input = { subjectId: "subj_g5_2", dateAssigned: "2026-11-08", classroomId: classroom.id };
  await homeworkService.createHomework(classroom.id, { subjectId: "subj_g5_1", title: "انشا" });
  await repositories.homework.create({ ...input, title: "کهنه" });
  await repositories.homework.create({
    ...input,
    dateAssigned: TODAY,
    title: "مال دیگری",
    assignedStudentIds: ["other"],
  });
  const other = await seedClassroom({ name: "ششم", grade: 6 });
  await homeworkService.createHomework(other.id, { subjectId: "subj_g5_1", title: "کلاس دیگر" });
  says("تکلیف یادت نرود.");
  open();
  await button(/^تکلیف/).click();
  await button("یادآوری").click();
  await expect.element(editor()).toHaveValue("تکلیف یادت نرود.");
  expect(prompts()[0]).toMatch(/یادآوری خنثی/);
  expect(prompts()[0]).toMatch(/انشا/);
  await button("تولید مجدد با AI").click();
  await until(() => expect(prompts()[1]).toMatch(/یادآوری خنثی/));

  await button("کپی برای ارسال").click();
  await until(async () =>
    expect(await repositories.parentMessage.getByClassroom(classroom.id)).toHaveLength(1),
  );
});

test("where the records have nothing to say she is told so", async () => {
  open();
  await button(/^غیبت/).click();
  await expect.element(page.getByText("این دانش‌آموز اخیراً غیبت یا تأخیری نداشته")).toBeVisible();
  await button("تغییر نوع").click();
  await button(/^پیشرفت/).click();
  await expect.element(page.getByText("هنوز پرسش کلاسی یا آزمونی برای این دانش‌آموز ثبت نشده")).toBeVisible();
  expect(prompts()).toEqual([]);
});
