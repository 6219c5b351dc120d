import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import type { Classroom } from "@/store/core/records";
import { refreshArchiveLock, setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { classroomSchoolLinkOf } from "@/store/rules/school-link";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedLessons, seedStudents, seedSubjects } from "@/testing/seed";
import { until } from "@/testing/until";
import { schoolMoves } from "../link/school-moves";
import { schoolNotices } from "../link/school-notices";
import { schoolSchedules } from "../link/school-schedules";
import { AcceptSchedulePanel } from "./schedule/accept-schedule-panel";
import { SchoolScheduleCards } from "./schedule/school-schedule-cards";
import { SchoolMoveCards } from "./school-move-cards";
import { SchoolSection } from "./school-section";

freshDatabase();
let server: ReturnType<typeof installServer>;
let classroom: Classroom;
beforeEach(async () => {
  localStorage.clear();
  server = installServer();
  server.answer("GET /organization/offers", () => ({ offers: [] }));
  server.answer("GET /organization/shares", () => ({ shares: [{ linkId: "link" }] }));
  classroom = await seedClassroom({ name: "پنجم یاس", schoolLink: SCHOOL_LINK });
  await repositories.appSettings.patch({ deviceToken: "token-1" });
  await seedSubjects(5);
});

const button = (name: string) => page.getByRole("button", { name, exact: true });
const cell = (lessonOrder: number, subject: number, weekParity: "odd" | null = null) => ({
  dayOfWeek: 1,
  lessonOrder,
  subjectId: `subj_g5_${subject}`,
  weekParity,
});

test("a student who was moved comes into the new class, and a failure is told", async () => {
  const old = await seedClassroom({ name: "پنجم نرگس", schoolLink: { ...SCHOOL_LINK, linkId: "old" } });
  const [student] = await seedStudents(old, 1, { firstName: "مریم", lastName: "نادری" });
  const { organizationId } = SCHOOL_LINK;
  schoolMoves.add({
    organizationId,
    orgStudentId: "s",
    fromStudentId: student?.id ?? "",
    toClassroomId: classroom.id,
  });
  render(<SchoolMoveCards />);
  await expect.element(page.getByText("مریم نادری به کلاس «پنجم یاس» رفت")).toBeVisible();
  setReadOnlyMode(db.name, true);
  await button("افزودن به کلاس «پنجم یاس»").click();
  await expect.element(page.getByText("ثبت نشد؛ دوباره امتحان کن")).toBeVisible();
  setReadOnlyMode(db.name, false);
  await button("افزودن به کلاس «پنجم یاس»").click();
  await expect.element(page.getByText(/به کلاس «پنجم یاس» رفت/)).not.toBeInTheDocument();
  expect(await repositories.student.getByClassroomId(classroom.id)).toMatchObject([{ lastName: "نادری" }]);
});

test("a new timetable shows what it changes, and is written only when she says so", async () => {
  await seedLessons(classroom, [{ dayOfWeek: 1, lessonOrder: 2, subjectId: "subj_g5_3" }]);
  schoolSchedules.save("link", { cells: [cell(1, 1), cell(2, 2), cell(3, 9, "odd")], rotationAnchor: null });
  render(<SchoolScheduleCards />);
  await expect.element(page.getByText("مدرسه برنامه‌ی هفتگی «پنجم یاس» را فرستاد")).toBeVisible();
  await button("دیدن و اعمال").click();
  await expect
    .element(page.getByText("شنبه: زنگ ۱ فارسی، زنگ ۲ ریاضی، زنگ ۳ درس نامشخص (هفته‌ی فرد)"))
    .toBeVisible();
  await expect.element(page.getByText("شنبه، زنگ ۱: خالی ⇐ فارسی")).toBeVisible();
  await expect.element(page.getByRole("alert")).toHaveTextContent("شنبه، زنگ ۲: علوم ⇐ ریاضی");
  await button("اعمال").click();
  await expect.element(page.getByText(/برنامه‌ی هفتگی «پنجم یاس»/)).not.toBeInTheDocument();
  expect(await repositories.weeklySchedule.getByClassroomId(classroom.id)).toHaveLength(3);
});

test("the cards of a class go when it leaves its school", async () => {
  const old = await seedClassroom({ name: "پنجم نرگس" });
  const [student] = await seedStudents(old, 1);
  const { organizationId } = SCHOOL_LINK;
  const move = { organizationId, orgStudentId: "s", toClassroomId: classroom.id };
  schoolMoves.add({ ...move, fromStudentId: student?.id ?? "" });
  schoolSchedules.save("link", { cells: [cell(1, 1)], rotationAnchor: null });
  render(
    <>
      <SchoolMoveCards />
      <SchoolScheduleCards />
    </>,
  );
  await expect.element(button("افزودن به کلاس «پنجم یاس»")).toBeVisible();
  await expect.element(button("دیدن و اعمال")).toBeVisible();
  await db.classrooms.update(classroom.id, { schoolLink: { ...SCHOOL_LINK, unlinkedAt: "2026-10-10" } });
  await expect.element(button("افزودن به کلاس «پنجم یاس»")).not.toBeInTheDocument();
  await expect.element(button("دیدن و اعمال")).not.toBeInTheDocument();
});

test("an offer asks about the timetable only where there are lessons already, whatever was chosen before", async () => {
  const schedule = { cells: [cell(1, 1)], rotationAnchor: null };
  const lastYears = await seedClassroom();
  await seedLessons(lastYears, [{ dayOfWeek: 1, lessonOrder: 1, subjectId: "subj_g5_3" }]);
  const asked = { schedule, target: classroom, mode: "keep", onMode() {}, busy: false } as const;
  const panel = <AcceptSchedulePanel {...asked} endingId={lastYears.id} />;
  const first = render(panel);
  await expect.element(page.getByText(/^با پذیرش، همین برنامه/)).toBeVisible();
  first.rerender(null);
  await seedLessons(classroom, [{ dayOfWeek: 1, lessonOrder: 1, subjectId: "subj_g5_3" }]);
  first.rerender(panel);
  await expect.element(page.getByRole("radio", { name: /برنامه‌ی خودم بماند/ })).toBeChecked();
  await expect.element(page.getByText("در برنامه‌ی تو چیزی عوض نمی‌شود.")).toBeVisible();
});

test.each([
  ["is refused", 429, "rate_limited", false],
  ["finds no link any more", 404, "link_not_found", true],
])("a classroom leaves its school, also when the server %s", async (_, status, code, isCut) => {
  server.refuse("POST /organization/links/link/leave", status, { code });
  render(<SchoolSection />);
  await expect.element(page.getByText("آمار: خاموش · ریز: خاموش")).toBeVisible();
  await expect.element(button("ترمیم تطبیق")).not.toBeInTheDocument();
  await button("قطع پیوند").click();
  await page.getByRole("dialog").getByRole("button", { name: "قطع پیوند" }).click();
  if (isCut) await expect.element(button("اجازه‌ها")).not.toBeInTheDocument();
  else await expect.element(page.getByText("درخواست‌ها زیاد شد؛ کمی بعد دوباره بزن")).toBeVisible();
  await until(async () => {
    const link = classroomSchoolLinkOf(await repositories.classroom.getById(classroom.id));
    expect(link?.unlinkedAt !== undefined).toBe(isCut);
  });
  expect(schoolNotices.list()[0]?.title).toBe(isCut ? "پیوند مدرسه قطع شد" : undefined);
});

test("a classroom of an earlier year leaves its school, too, and is offered no repair", async () => {
  const [own] = await seedStudents(classroom, 2, { firstName: "مریم", lastName: "نادری" });
  const schoolLink = { organizationId: SCHOOL_LINK.organizationId, orgStudentId: own?.id ?? "" };
  await db.students.update(own?.id ?? "", { schoolLink });
  server.answer("POST /organization/links/link/leave", () => ({}));
  const screen = render(<SchoolSection />);
  await expect.element(button("ترمیم تطبیق")).toBeVisible();
  screen.rerender(null);

  await repositories.classroom.archive(classroom.id, "2026-10-01T06:00:00.000Z");
  await refreshArchiveLock(db);
  screen.rerender(<SchoolSection />);
  await button("قطع پیوند").click();
  await expect.element(button("ترمیم تطبیق")).not.toBeInTheDocument();
  await page.getByRole("dialog").getByRole("button", { name: "قطع پیوند" }).click();
  await expect.element(page.getByText("پیوند مدرسه قطع شد")).toBeVisible();
  expect(classroomSchoolLinkOf(await repositories.classroom.getById(classroom.id))?.unlinkedAt).toBeDefined();
});

test("in read-only mode the school isn't told what the device couldn't store", async () => {
  server.answer("POST /organization/links/link/leave", () => ({}));
  render(<SchoolSection />);
  await button("قطع پیوند").click();
  setReadOnlyMode(db.name, true);
  await page.getByRole("dialog").getByRole("button", { name: "قطع پیوند" }).click();
  await expect.element(page.getByText(/^فقط‌خواندنی/)).toBeVisible();
  setReadOnlyMode(db.name, false);
  expect(server.bodiesOf("POST /organization/links/link/leave")).toEqual([]);
});
