import Dexie from "dexie";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { behaviorService } from "@/roster/behavior-service";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { Student } from "@/store/core/records";
import { refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedAttendance, seedClassroom, seedStudents, seedSubjects } from "@/testing/seed";
import { StudentProfilePage } from "./student-profile-page";

freshDatabase();
beforeEach(() => fixClock("2026-11-09T08:00:00+03:30"));

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const subject = (name: string) => page.getByRole("radio", { name, exact: true });
const text = (words: string | RegExp) => page.getByText(words, { exact: true });
const heading = (name: string | RegExp) => page.getByRole("heading", { name, exact: true });
const dialog = page.getByRole("dialog");
const inDialog = (name: string) => dialog.getByRole("button", { name, exact: true });
const alert = page.getByRole("alert");

function open(id: string) {
  const location = memoryLocation({ path: `/student?id=${id}`, record: true });
  render(
    <Router hook={location.hook} searchHook={location.searchHook}>
      <StudentProfilePage />
    </Router>,
  );
  return { ...location, show: (student: Student) => location.navigate(`/student?id=${student.id}`) };
}

async function seedThree() {
  const classroom = await seedClassroom({ grade: 4 });
  await seedSubjects(4);
  const students: Student[] = [];
  for (const firstName of ["نرگس", "ستایش", "زینب"]) {
    students.push(...(await seedStudents(classroom, 1, { firstName, lastName: "اسدی" })));
  }
  const [narges, setayesh, zeinab] = students;
  if (!narges || !setayesh || !zeinab) throw new Error("Three students were expected");
  return { classroom, narges, setayesh, zeinab };
}

/** Lets reads of a student wait until they are released. */
function holdReadsOf({ id }: Student): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  const read = repositories.student.getById.bind(repositories.student);
  // A live query loses sight of what is read after any other kind of promise.
  const spy = vi
    .spyOn(repositories.student, "getById")
    .mockImplementation((wanted) =>
      wanted === id ? Dexie.Promise.resolve(released).then(() => read(wanted)) : read(wanted),
    );
  onTestFinished(() => spy.mockRestore());
  return release;
}

const storedNotes = async () =>
  (await db.studentNotes.toArray())
    .filter((row) => !row.deletedAt)
    .map((row) => [row.studentId, row.content]);

test.each([
  ["no id", "", false],
  ["an id that nobody has", "nobody", false],
  ["a read that fails", "nobody", true],
])("%s leads back to the list", async (_, id, isBroken) => {
  await seedClassroom();
  if (isBroken) {
    const spy = vi.spyOn(repositories.student, "getById").mockRejectedValue(new Error("closed"));
    onTestFinished(() => spy.mockRestore());
  }
  open(id);
  await expect
    .element(heading(isBroken ? "خطا در بارگذاری اطلاعات دانش‌آموز" : "دانش‌آموز یافت نشد"))
    .toBeVisible();
  await expect
    .element(page.getByRole("link", { name: "رفتن به فهرست دانش‌آموزان" }))
    .toHaveAttribute("href", "/students");
});

test("while the next student is being read, a point goes to the one who is shown", async () => {
  const { narges, setayesh, zeinab } = await seedThree();
  const { show } = open(narges.id);
  await expect.element(heading("نرگس اسدی")).toBeVisible();

  const release = holdReadsOf(setayesh);
  show(setayesh);
  await button("امتیاز مثبت").click();
  await expect.poll(storedNotes).toEqual([[narges.id, "امتیاز مثبت ثبت شد"]]);

  // The teacher goes on before that student has been read: the late answer must not take the page back.
  show(zeinab);
  await expect.element(heading("زینب اسدی")).toBeVisible();
  release();
  await button("امتیاز منفی").click();
  await expect.element(button("رفتار: -۱ امتیاز (۰ مثبت · ۱ منفی)")).toBeVisible();
  await expect.element(heading("زینب اسدی")).toBeVisible();
});

test("a note typed while the page reads again after a point is still there", async () => {
  const { narges } = await seedThree();
  open(narges.id);
  await expect.element(heading("نرگس اسدی")).toBeVisible();
  const release = holdReadsOf(narges);
  await button("امتیاز مثبت").click();
  await button("یادداشت جدید").click();
  await dialog.getByRole("textbox").fill("عینک تازه گرفته");
  release();
  await expect.element(text("۱ رویداد")).toBeInTheDocument();
  await expect.element(dialog.getByRole("textbox")).toHaveValue("عینک تازه گرفته");
  await inDialog("ثبت یادداشت").click();
  await expect.element(text("امروز · عینک تازه گرفته")).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

test("what is recorded elsewhere shows in an open profile", async () => {
  const { narges } = await seedThree();
  open(narges.id);
  await expect.element(heading("هنوز هیچ رکوردی برای این دانش‌آموز ثبت نشده")).toBeVisible();
  await behaviorService.addNote(narges.id, "عینک تازه گرفته");
  await expect.element(text("امروز · عینک تازه گرفته")).toBeVisible();
  await repositories.student.update({ id: narges.id, firstName: "نرگس‌سادات" });
  await expect.element(heading("نرگس‌سادات اسدی")).toBeVisible();

  const past = await seedClassroom({ name: "سوم الف", grade: 3, yearStart: 1404, isActive: false });
  await seedStudents(past, 1, { personId: narges.personId });
  await repositories.student.update({ id: narges.id, firstName: "نرگس" });
  await expect.element(page.getByRole("link", { name: /^سوم الف — پایه‌ی سوم، / })).toBeVisible();
});

test("a save that ends late leaves the sheet alone that was opened meanwhile", async () => {
  const { narges } = await seedThree();
  let store = () => {};
  const add = behaviorService.addNote.bind(behaviorService);
  const spy = vi.spyOn(behaviorService, "addNote").mockImplementation(async (...note) => {
    await new Promise<void>((resolve) => {
      store = resolve;
    });
    return add(...note);
  });
  onTestFinished(() => spy.mockRestore());
  open(narges.id);
  await button("یادداشت جدید").click();
  await dialog.getByRole("textbox").fill("عینک تازه گرفته");
  await inDialog("ثبت یادداشت").click();
  await inDialog("بستن").click();
  await expect.element(dialog).not.toBeInTheDocument();
  await button("جلسه با اولیا").click();
  await dialog.getByRole("textbox", { name: "موضوع جلسه" }).fill("عینک");
  store();
  await expect.element(text("امروز · عینک تازه گرفته")).toBeInTheDocument();
  await expect.element(dialog).toHaveAttribute("data-state", "open");
});

test("a refused write says so where it was asked for, and what was typed stays", async () => {
  const { classroom, narges } = await seedThree();
  await behaviorService.addNote(narges.id, "به نقاشی علاقه دارد");
  await seedAttendance([narges], ["2026-11-08"], [narges.id]);
  await repositories.classroomQuestion.create({
    classroomId: classroom.id,
    studentId: narges.id,
    subjectId: "subj_g4_2",
    date: "2026-11-07",
    performanceLevel: "good",
  });
  open(narges.id);
  await expect.element(heading("نرگس اسدی")).toBeVisible();
  setReadOnlyMode(db.name, true);

  await button("امتیاز مثبت").click();
  await expect.element(alert).toHaveTextContent("خطا در ثبت امتیاز مثبت");

  await button("ویرایش یادداشت").click();
  await dialog.getByRole("textbox").fill("نقاشی را دوست دارد");
  await inDialog("ذخیره تغییرات").click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("خطا در ویرایش یادداشت");
  await expect.element(dialog.getByRole("textbox")).toHaveValue("نقاشی را دوست دارد");
  await inDialog("بستن").click();
  await expect.element(dialog).not.toBeInTheDocument();

  await button("حذف").click();
  await inDialog("حذف").click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("خطا در حذف یادداشت");
  await inDialog("انصراف").click();
  await expect.element(dialog).not.toBeInTheDocument();

  await button("حذف نتیجه پرسش").click();
  await expect.element(dialog).toHaveTextContent("«پرسش ریاضی — ۱۶ آبان» حذف می‌شود. آیا مطمئنید؟");
  await inDialog("حذف").click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("خطا در حذف نتیجه");
  await inDialog("انصراف").click();
  await expect.element(dialog).not.toBeInTheDocument();

  await button(/^غایب/).click();
  await button("ثبت علت").click();
  await page.getByRole("textbox", { name: "علت غیبت" }).fill("سفر");
  await button("ذخیره").click();
  await expect.element(text("ذخیره نشد — دوباره تلاش کن")).toBeVisible();
  await expect.element(page.getByRole("textbox", { name: "علت غیبت" })).toHaveValue("سفر");

  await button("حذف دانش‌آموز").click();
  await inDialog("بله، حذف شود").click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("خطا در حذف دانش‌آموز");
  expect(await repositories.student.getById(narges.id)).not.toBeNull();
});

test("a point's reason can be written and taken back, and a point can be deleted", async () => {
  const { narges } = await seedThree();
  await behaviorService.addPositivePoint(narges.id, "کمک به هم‌کلاسی");
  open(narges.id);
  await button("ویرایش توضیح امتیاز").click();
  await expect.element(dialog.getByRole("textbox")).toHaveValue("کمک به هم‌کلاسی");
  await dialog.getByRole("textbox").fill("  ");
  await inDialog("ذخیره تغییرات").click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await storedNotes()).toEqual([[narges.id, "امتیاز مثبت ثبت شد"]]);
  await expect.element(text("امروز")).toBeVisible();

  await button("حذف").click();
  await inDialog("حذف").click();
  await expect.element(heading("هنوز هیچ رکوردی برای این دانش‌آموز ثبت نشده")).toBeVisible();
  expect(await storedNotes()).toEqual([]);
});

test("an absence is explained in its place, and the answer can be taken back", async () => {
  const { narges } = await seedThree();
  await seedAttendance([narges], ["2026-11-07", "2026-11-08"], [narges.id]);
  open(narges.id);
  await expect.element(heading("حضور و غیاب — ۲ غیبت")).toBeVisible();
  const yesterday = button(/^غایب.*۱۷ آبان$/);
  const stored = async () => {
    const { excused, description } = (await db.attendance.where("date").equals("2026-11-08").first()) ?? {};
    return { excused, description };
  };
  await yesterday.click();
  await button("ثبت علت").click();
  await button("موجه").click();
  await page.getByRole("textbox", { name: "علت غیبت" }).fill(" مریض بود ");
  // A look at another day folds this one.
  await button(/^غایب.*۱۶ آبان$/).click();
  await yesterday.click();
  await button("ذخیره").click();
  await expect.element(text("غایب (موجه)")).toBeVisible();
  await expect.element(yesterday).toHaveAttribute("aria-expanded", "false");
  expect(await stored()).toEqual({ excused: true, description: "مریض بود" });

  await yesterday.click();
  await button("ویرایش").click();
  await button("موجه").click();
  await page.getByRole("textbox", { name: "علت غیبت" }).fill(" ");
  await button("ذخیره").click();
  await expect.element(text("غایب (موجه)")).not.toBeInTheDocument();
  expect(await stored()).toEqual({ excused: undefined, description: undefined });

  // Another device writes the reason while the form stands open here.
  await yesterday.click();
  await button("ثبت علت").click();
  await db.attendance.where("date").equals("2026-11-08").modify({ description: "سفر" });
  await expect.element(text("سفر")).toBeVisible();
  await button("موجه").click();
  await button("ذخیره").click();
  await expect.poll(stored).toEqual({ excused: true, description: "سفر" });
});

test("a result is changed by its level, but not against the score that it holds", async () => {
  const { classroom, narges } = await seedThree();
  const ask = (subjectId: string, score?: number) =>
    repositories.classroomQuestion.create({
      classroomId: classroom.id,
      studentId: narges.id,
      subjectId,
      date: "2026-11-08",
      performanceLevel: "veryGood",
      score,
    });
  const plain = await ask("subj_g4_1");
  const marked = await ask("subj_g4_2", 18);
  open(narges.id);
  const row = (subject: string) => page.getByRole("listitem").filter({ hasText: `پرسش ${subject}` });

  await row("فارسی").getByRole("button", { name: "ویرایش نتیجه" }).click();
  await inDialog("خوب").click();
  await inDialog("ذخیره تغییرات").click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await repositories.classroomQuestion.getById(plain.id)).toMatchObject({ performanceLevel: "good" });

  await row("ریاضی").getByRole("button", { name: "ویرایش نتیجه" }).click();
  await inDialog("خوب").click();
  await inDialog("ذخیره تغییرات").click();
  await expect
    .element(dialog.getByRole("alert"))
    .toHaveTextContent("این نتیجه نمره‌ی ۱۸ دارد و سطح آن «خیلی خوب» است.");
  expect(await repositories.classroomQuestion.getById(marked.id)).toMatchObject({ score: 18, version: 1 });

  // As it was opened: another device may have changed it since.
  await repositories.classroomQuestion.update({ id: marked.id, score: 19 });
  await inDialog("خیلی خوب").click();
  await inDialog("ذخیره تغییرات").click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await repositories.classroomQuestion.getById(marked.id)).toMatchObject({ score: 19, version: 2 });

  setReadOnlyMode(db.name, true);
  await row("فارسی").getByRole("button", { name: "ویرایش نتیجه" }).click();
  await inDialog("خیلی خوب").click();
  await inDialog("ذخیره تغییرات").click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("فقط‌خواندنی");
});

test("rows of another version or an old file don't break the profile, and its mark can be set right", async () => {
  const { classroom, narges } = await seedThree();
  await repositories.teacher.create({ fullName: "مریم نادری" });
  await repositories.teacher.patch({ gradingScale: "numeric20" });
  const shared = {
    ...createBaseEntity(),
    classroomId: classroom.id,
    studentId: narges.id,
    date: "2026-11-08",
  };
  const unusual = (fields: object): never => ({ ...shared, ...fields }) as never;
  await db.students.update(narges.id, { familyStatus: null, extraPhones: null } as object);
  await db.studentNotes.bulkAdd([
    unusual({ id: "a", type: "praise", title: null, content: "آفرین" }),
    unusual({ id: "b", type: "general", title: null, content: "مؤدب" }),
  ]);
  await db.parentMeetings.add(unusual({ studentIds: [narges.id], topic: null, outcome: null }));
  await db.classroomQuestions.add(
    unusual({ subjectId: "subj_g4_2", performanceLevel: "veryGood", score: 17.3 }),
  );
  open(narges.id);
  await expect.element(text(/آفرین$/)).toBeVisible();
  await expect.element(text(/مؤدب$/)).toBeVisible();
  await button("ویرایش نتیجه").click();
  await dialog.getByRole("textbox").fill("18");
  await inDialog("ذخیره تغییرات").click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await db.classroomQuestions.toArray()).toMatchObject([{ score: 18, performanceLevel: "veryGood" }]);
});

test("where marks are out of 20, a result is changed by its score", async () => {
  const classroom = await seedClassroom({ grade: 8 });
  const [student] = await seedStudents(classroom, 1);
  if (!student) throw new Error("No student");
  const exam = await repositories.exam.create({
    classroomId: classroom.id,
    subjectId: "gone",
    date: "2026-11-08",
    title: "پایانی",
  });
  const result = await repositories.examResult.create({
    examId: exam.id,
    studentId: student.id,
    level: "veryGood",
    score: 18,
  });
  open(student.id);
  await button("ویرایش نتیجه").click();
  await expect.element(dialog).toHaveTextContent("ارزشیابی — پایانی");
  const score = dialog.getByRole("textbox", { name: "نمره‌ی ویرایش از ۲۰" });
  await score.fill("");
  await expect.element(inDialog("ذخیره تغییرات")).toBeDisabled();
  await score.fill("۱۶٫۲۵");
  await expect.element(dialog.getByText("سطح معادل: خوب")).toBeVisible();
  await inDialog("ذخیره تغییرات").click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await repositories.examResult.getById(result.id)).toMatchObject({ score: 16.25, level: "good" });
  await expect.element(text("۱۶٫۲۵").first()).toBeVisible();
});

test("the assessments of one subject can be looked at alone, and tell more when opened", async () => {
  const { classroom, narges } = await seedThree();
  const common = { classroomId: classroom.id, date: "2026-11-08" };
  for (const [place, note] of ["شعر را روان خواند", " "].entries()) {
    await repositories.classroomQuestion.create({
      ...common,
      studentId: narges.id,
      subjectId: `subj_g4_${place + 1}`,
      performanceLevel: "good",
      note,
    });
  }
  const exam = await repositories.exam.create({ ...common, subjectId: "subj_g4_3", title: "فصل دوم" });
  await repositories.examResult.create({ examId: exam.id, studentId: narges.id, level: "good" });
  open(narges.id);
  const list = (title: string) => page.getByRole("heading", { name: title, exact: true });
  await expect.element(list("پرسش‌های کلاسی")).toBeVisible();

  await subject("فارسی").click();
  await expect.element(list("ارزشیابی‌های ثبت‌شده")).not.toBeInTheDocument();
  await button(/^فارسی.*آبان$/).click();
  await expect.element(text("شعر را روان خواند")).toBeVisible();
  await subject("ریاضی").click();
  await expect.element(button("ویرایش نتیجه پرسش")).toBeVisible();
  await expect.element(button(/^ریاضی.*آبان$/)).not.toBeInTheDocument();
  await subject("علوم").click();
  await expect.element(list("پرسش‌های کلاسی")).not.toBeInTheDocument();
  await button(/^علوم.*آبان$/).click();
  await expect.element(text("فصل دوم")).toBeVisible();
  await button("ارزیابی").last().click();
  await expect.element(text("فصل دوم")).not.toBeVisible();
});

test("after the last result of the chosen subject is deleted, the others are a tap away", async () => {
  const { classroom, narges } = await seedThree();
  for (const subjectId of ["subj_g4_1", "subj_g4_2"]) {
    await repositories.classroomQuestion.create({
      classroomId: classroom.id,
      studentId: narges.id,
      subjectId,
      date: "2026-11-08",
      performanceLevel: "good",
    });
  }
  open(narges.id);
  await subject("ریاضی").click();
  await button("حذف نتیجه پرسش").click();
  await inDialog("حذف").click();
  await expect.element(text("برای این درس رکوردی ثبت نشده")).toBeVisible();
  await subject("همه").click();
  await expect.element(button("ویرایش نتیجه پرسش")).toBeVisible();
});

test("in a class of a school a note can be marked for the principal and unmarked", async () => {
  const classroom = await seedClassroom({ schoolLink: SCHOOL_LINK });
  const [student] = await seedStudents(classroom, 1);
  if (!student) throw new Error("No student");
  const note = await behaviorService.addNote(student.id, "به نقاشی علاقه دارد");
  open(student.id);
  await button("برچسب «برای مدیر» بزن").click();
  await expect.element(text("برای مدیر")).toBeVisible();
  expect(await repositories.studentNote.getById(note.id)).toMatchObject({ forPrincipal: true });
  await button("برچسب «برای مدیر» را بردار").click();
  await expect.element(text("برای مدیر")).not.toBeInTheDocument();
  expect(await repositories.studentNote.getById(note.id)).toMatchObject({ forPrincipal: false });
});

test("in a class of a school a new note can be for the principal, but no point that is given its reason later", async () => {
  const classroom = await seedClassroom({ schoolLink: SCHOOL_LINK });
  const [student] = await seedStudents(classroom, 1);
  if (!student) throw new Error("No student");
  await behaviorService.addPositivePoint(student.id);
  open(student.id);
  await button("یادداشت جدید").click();
  await expect.element(dialog.getByRole("checkbox")).toBeVisible();
  await inDialog("بستن").click();
  await expect.element(dialog).not.toBeInTheDocument();

  await button("ویرایش توضیح امتیاز").click();
  await expect.element(dialog.getByRole("textbox")).toBeVisible();
  // The box would come once these rows are read.
  await repositories.student.getById(student.id);
  await repositories.classroom.getById(classroom.id);
  await new Promise(requestAnimationFrame);
  expect(dialog.getByRole("checkbox").query()).toBeNull();
});

test("the figures lead to their records, forty at a time", async () => {
  const { narges } = await seedThree();
  await behaviorService.addPointsBulk(Array(45).fill(narges.id), "positive");
  await behaviorService.addNote(narges.id, "به نقاشی علاقه دارد");
  open(narges.id);
  const rows = () => page.getByRole("listitem").elements().length;
  await button("رفتار: ۴۵+ (۴۵ مثبت · ۰ منفی)").click();
  await expect.element(button("رفتار")).toHaveAttribute("aria-pressed", "true");
  await expect.poll(rows).toBe(40);
  await button("نمایش بیشتر").click();
  await expect.poll(rows).toBe(45);
  await expect.element(button("نمایش بیشتر")).not.toBeInTheDocument();

  await button("ارزیابی: بدون ارزیابی").click();
  await expect.element(text("از این نوع رکوردی ثبت نشده")).toBeVisible();
  await button("همه").click();
  await expect.poll(rows).toBe(40);
});

test("a record of an archived class can be read, and links to the present one", async () => {
  const { narges } = await seedThree();
  const past = await seedClassroom({
    name: "سوم الف",
    grade: 3,
    yearStart: 1404,
    isActive: false,
    archivedAt: "2026-08-30T08:00:00.000Z",
  });
  const [pastRow] = await seedStudents(past, 1, { ...pickName(narges), personId: narges.personId });
  if (!pastRow) throw new Error("No student");
  await behaviorService.addNote(pastRow.id, "به نقاشی علاقه دارد");
  await refreshArchiveLock(db);

  open(narges.id);
  await page.getByRole("link", { name: /^سوم الف — پایه‌ی سوم، / }).click();
  await expect.element(page.getByRole("status")).toHaveTextContent(/^این پرونده مال کلاس بایگانی/);
  for (const name of ["امتیاز مثبت", "حذف دانش‌آموز"])
    await expect.element(button(name)).not.toBeInTheDocument();
  await expect.element(page.getByRole("link", { name: "ویرایش" })).not.toBeInTheDocument();
  await button("حذف").click();
  await inDialog("حذف").click();
  await expect.element(dialog.getByRole("alert")).toHaveTextContent("خطا در حذف یادداشت");
  await inDialog("انصراف").click();

  await page.getByRole("link", { name: /^پنجم الف — پایه‌ی چهارم، / }).click();
  await expect.element(button("امتیاز مثبت")).toBeVisible();
});

test("a deleted student leaves no page to come back to", async () => {
  const { narges } = await seedThree();
  const { history } = open(narges.id);
  await button("حذف دانش‌آموز").click();
  await expect.element(dialog).toHaveTextContent("آیا از حذف «نرگس اسدی» اطمینان دارید؟");
  await inDialog("بله، حذف شود").click();
  await expect.poll(() => history).toEqual(["/students"]);
  expect(await repositories.student.getById(narges.id)).toBeNull();
  // The list's script may be long in coming.
  await new Promise(requestAnimationFrame);
  expect(text("دانش‌آموز یافت نشد").query()).toBeNull();
});

function pickName({ firstName, lastName }: Student) {
  return { firstName, lastName };
}
