import { beforeEach, expect, test } from "vitest";
import { studentService } from "@/roster/student-service";
import { notifyRoundSettled, patchSyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { acknowledgeNotice, writeSyncSettings } from "@/store/core/settings-row";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { withScheduleBase, withUnlinkedAt } from "@/store/rules/school-link";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installSchool } from "@/testing/fake-school";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { acceptAsMerge, acceptAsNewClass, finishMerge } from "./accept-offer";
import { applyScheduleChange, previewScheduleChange } from "./schedule-preview";
import { addMovedStudent, readMoveCards, readScheduleCards } from "./school-cards";
import { runSchoolChanges } from "./school-changes";
import { schoolMoves } from "./school-moves";
import { schoolNotices } from "./school-notices";
import { schoolOfferApi } from "./school-offer-api";
import { schoolSchedules } from "./school-schedules";

const ZAHRA = { firstName: "زهرا", lastName: "احمدی", nationalCode: "0012345679", parentPhone: "0912" };
const SARA = { firstName: "سارا", lastName: "کریمی" };

freshDatabase();
let school: Awaited<ReturnType<typeof installSchool>>;

/** She has accepted a class with Zahra and Sara. */
beforeEach(async () => {
  localStorage.clear();
  fixClock("2026-10-06T08:00:00+03:30");
  school = await installSchool();
  school.students = [
    { id: "s1", ...ZAHRA },
    { id: "s2", ...SARA },
  ];
  const offers = await schoolOfferApi.offers();
  if (!offers.ok || !offers.data[0]) throw new Error("There is no offer.");
  await acceptAsNewClass(offers.data[0]);
});

const run = () => runSchoolChanges({ force: true });
const student = (id: string) => repositories.student.getById(id);
const feedCalls = () => school.server.calls.filter(({ path }) => path.includes("/changes"));
const news = () => schoolNotices.list()[0];

test("what is known already writes nothing", async () => {
  const before = await db.students.toArray();
  school.change({ id: "s1", payload: ZAHRA }, { id: "s2", payload: SARA });
  school.change({ id: "school-class", entity: "classrooms", payload: { name: "پنجم الف", grade: 5 } });
  const notice = news();
  expect(await run()).toMatchObject({ added: 0, corrected: 0, contacts: 0, classroom: 0 });
  expect(await db.students.toArray()).toEqual(before);
  expect(news()).toBe(notice);
  await run();
  expect(feedCalls().map(({ path }) => path.slice(-7))).toEqual(["since=0", "since=3"]);
});

test("the school corrects what is its own, and leaves what she has typed", async () => {
  await repositories.student.update({ ...(await row("s1")), parentPhone: "0935 typed", parentName: "رضا" });
  school.change(
    {
      id: "s1",
      payload: { ...ZAHRA, firstName: "زهرا سادات", parentPhone: "0913", birthdate: "2015-05-03" },
    },
    { id: "s2", deleted: true },
    { id: "s3", payload: { firstName: "تازه", lastName: "وارد", personId: "last-year" } },
    { id: "nameless", payload: {} },
    {
      id: "school-class",
      entity: "classrooms",
      payload: { name: "پنجم ب", grade: 6, academicYear: "1406-1407" },
    },
    { id: "other", entity: "classrooms", payload: { name: "نه این" } },
  );
  expect(await run()).toEqual({
    added: 1,
    corrected: 1,
    contacts: 1,
    departed: 1,
    moved: 0,
    classroom: 1,
    unlinked: 0,
    relinked: 0,
  });
  expect(await student("s1")).toMatchObject({
    firstName: "زهرا سادات",
    parentPhone: "0935 typed",
    parentName: "رضا",
    birthdate: "2015-05-03",
  });
  expect((await student("s2"))?.schoolLink?.departed).toBe("left");
  expect((await student("s3"))?.personId).toBe("last-year");
  expect(await repositories.classroom.getById("link")).toMatchObject({
    name: "پنجم ب",
    grade: 6,
    yearStart: 1406,
  });
  expect(news()).toMatchObject({
    title: "تغییرات مدرسه در «پنجم الف»",
    body: "۱ دانش‌آموز تازه افزوده شد؛ نام یا کد ملی ۱ دانش‌آموز را مدرسه اصلاح کرد؛ ۱ دانش‌آموز دیگر در این کلاس مدرسه نیست؛ داده‌اش نزد تو می‌ماند؛ شماره‌ی تماس یا تاریخ تولد ۱ دانش‌آموز را مدرسه اصلاح کرد؛ شماره‌ای که خودت گذاشته بودی دست نخورد؛ مدرسه نام یا پایه‌ی کلاس را اصلاح کرد.",
  });

  school.change({ id: "s2", payload: SARA });
  await run();
  expect((await student("s2"))?.schoolLink).not.toHaveProperty("departed");
});

test("a student whom the server knows only by last year's row stays the same person as in all years", async () => {
  const lastYear = await seedClassroom({ yearStart: 1404 });
  const [row] = await seedStudents(lastYear, 1, { personId: "first-year" });
  school.change({ id: "s3", payload: { firstName: "تازه", lastName: "وارد", personId: row?.id } });
  await run();
  expect((await student("s3"))?.personId).toBe("first-year");
});

test("a student whom she has carried over herself keeps her one row when the school lists her, or moves her there", async () => {
  const own = await seedStudents({ id: "link" }, 3, { personId: "first-year", parentPhone: "0935 typed" });
  const [listed, moved, namesake] = own;
  if (!listed || !moved || !namesake) throw new Error("There are no students.");
  await db.students.update(moved.id, { nationalCode: "0012345679" });
  const other = await linkedClassroom("other");
  await repositories.student.createFromSchool(
    "s4",
    { classroomId: other.id, firstName: "نام", lastName: "پیشین", personId: "first-year" },
    { organizationId: "school", orgStudentId: "s4" },
  );
  const nameOf = ({ firstName, lastName }: typeof listed) => ({ firstName, lastName });
  school.change(
    { id: "s3", payload: { ...nameOf(listed), parentPhone: "0912", personId: "first-year" } },
    {
      id: "s4",
      payload: { firstName: "نام", lastName: "تازه", nationalCode: "0012345679", personId: "first-year" },
    },
    { id: "s5", payload: { ...nameOf(namesake), personId: "another" } },
    { id: "s6", payload: { firstName: "نام", lastName: "دیگر", personId: "first-year" } },
  );
  expect(await run()).toMatchObject({ added: 2, moved: 0 });
  expect(await db.students.bulkGet(own.map(({ id }) => id))).toMatchObject([
    { schoolLink: { orgStudentId: "s3" }, parentPhone: "0935 typed" },
    { lastName: moved.lastName, schoolLink: { orgStudentId: "s4" } },
    {},
  ]);
  expect(await student("s3")).toBeNull();
});

test.each([
  ["follows the school again", "0913", "0913"],
  ["stays where the new list has none", undefined, "0912"],
])(
  "once she joins anew, a number that the school gave before she left it %s",
  async (_, parentPhone, kept) => {
    await repositories.classroom.writeSchoolLink("link", (copy) =>
      withUnlinkedAt(copy, "2026-10-06T04:30:00.000Z"),
    );
    const news = { ...ZAHRA, parentPhone };
    school.students = [{ id: "s1", ...news }];
    school.offer.status = "pending";
    const offers = await schoolOfferApi.offers();
    if (!offers.ok || !offers.data[0]) throw new Error("There is no offer.");
    await acceptAsMerge(offers.data[0], "link", [
      { orgStudentId: "s1", studentRecordId: "s1", method: "person" },
    ]);
    school.change({ id: "s1", payload: news });
    await run();
    expect(await student("s1")).toMatchObject({ parentPhone: kept });
  },
);

test("of several changes of one student in a page each counts, in order", async () => {
  school.change(
    { id: "s1", payload: { ...ZAHRA, lastName: "محمدی" } },
    { id: "s1", payload: ZAHRA },
    { id: "s2", deleted: true },
    { id: "s2", payload: SARA },
  );
  expect(await run()).toMatchObject({ corrected: 2, departed: 1 });
  expect(await student("s1")).toMatchObject({ lastName: "احمدی" });
  expect((await student("s2"))?.schoolLink).not.toHaveProperty("departed");
});

test("a corrected class name leaves what she has taken over from the school meanwhile", async () => {
  school.change({ id: "school-class", entity: "classrooms", payload: { name: "پنجم ب" } });
  school.server.answer("GET /organization/shares", async () => {
    await repositories.classroom.writeSchoolLink("link", (copy) => withScheduleBase(copy, []));
    return { shares: [] };
  });
  localStorage.setItem("dorvik-m5-share-pending", JSON.stringify({ link: {} }));
  await run();
  expect(await repositories.classroom.getById("link")).toMatchObject({
    name: "پنجم ب",
    schoolLink: { schoolName: "پنجم ب", scheduleBase: [] },
  });
});

test("her own name and subjects of the class hold against the school", async () => {
  await repositories.classroom.update({ id: "link", name: "گل‌ها", mySubjectIds: ["subj_g5_1"] });
  school.change({ id: "school-class", entity: "classrooms", payload: { name: "پنجم ب", grade: 6 } });
  await run();
  expect(await repositories.classroom.getById("link")).toMatchObject({ name: "گل‌ها", grade: 5 });
  expect(news()?.body).toContain("پایه دست نخورد");
});

test("a student whom she has deleted stays away, and a class list with school files replaces them", async () => {
  await repositories.student.delete("s2");
  school.sealsSchoolFile = true;
  school.change({ id: "s2", payload: SARA }, { id: "s1", payload: { ...ZAHRA, specialNeeds: ["gifted"] } });
  expect(await run()).toMatchObject({ added: 0, moved: 0 });
  expect(await student("s2")).toBeNull();
  expect((await student("s1"))?.schoolFile).toEqual({ specialNeeds: ["gifted"] });
  school.change({ id: "s1", payload: ZAHRA });
  await run();
  expect(await student("s1")).not.toHaveProperty("schoolFile");
});

test("a student whom she has deleted from her own, joined class stays away, also on a new phone", async () => {
  const own = await seedClassroom();
  const [zahra, sara] = await seedStudents(own, 2);
  if (!zahra || !sara) throw new Error("There are no students.");
  const offers = await schoolOfferApi.offers();
  if (!offers.ok || !offers.data[0]) throw new Error("There is no offer.");
  await db.classrooms.delete("link");
  await db.students.bulkDelete(["s1", "s2"]);
  const pairs = [zahra, sara].map(({ id }, index) => ({
    orgStudentId: `s${index + 1}`,
    studentRecordId: id,
    method: "manual" as const,
  }));
  const asked = await acceptAsMerge(offers.data[0], own.id, pairs);
  if (asked.kind === "questions") await finishMerge(offers.data[0], asked, new Map());

  await studentService.deleteStudent(zahra.id);
  await studentService.deleteStudents([sara.id]);
  school.change({ id: "s1", payload: { ...ZAHRA, lastName: "محمدی" } }, { id: "s2", payload: SARA });
  expect(await run()).toMatchObject({ added: 0 });

  // The new phone gets the class from the account, but not what was deleted, and reads the feed from its start.
  await db.students.clear();
  localStorage.clear();
  expect(await run()).toMatchObject({ added: 0 });
  expect(await db.students.count()).toBe(0);
});

test("a student whom she has deleted from another class gets the same row on every phone, also on a new one", async () => {
  const other = await linkedClassroom("other");
  school.links.push({ linkId: "other" });
  const row = { id: `s1-to-${other.id}`, personId: "s1" };
  await studentService.deleteStudent("s1");
  school.change({ id: "s1", payload: ZAHRA });
  await run();
  expect(await repositories.student.getByClassroomId(other.id)).toMatchObject([row]);

  await db.students.clear();
  localStorage.clear();
  await run();
  expect(await repositories.student.getByClassroomId(other.id)).toMatchObject([row]);
});

test("a student moved between two of her classes waits on a card, also once she has deleted the old row", async () => {
  const other = await linkedClassroom("other");
  await repositories.student.update({ ...(await row("s1")), parentPhone: "0935 typed" });
  school.links.push({ linkId: "other" });
  school.change({ id: "s1", payload: ZAHRA });
  expect(await run()).toMatchObject({ moved: 1, added: 0 });
  const [card, second] = await readMoveCards();
  expect(card).toMatchObject({ studentName: "زهرا احمدی", fromClassName: "پنجم الف", toClassName: "دیگر" });
  expect(second).toBeUndefined();

  // From now on only the new class hears of her.
  const payload = { ...ZAHRA, lastName: "محمدی", birthdate: "2015-05-03" };
  school.server.answer("GET /organization/links/changes", ({ path }) => ({
    changes: [
      { entity: "students", id: "s1", ...(path.includes("link=other") ? { payload } : { moved: true }) },
    ],
  }));
  expect(await run()).toMatchObject({ moved: 0, departed: 1 });
  await repositories.student.delete("s1");
  const [left] = await readMoveCards();
  if (!left) throw new Error("The card has gone.");
  expect(left.studentName).toBe("زهرا محمدی");
  expect(await addMovedStudent(left.move)).toBe(true);
  expect(await student(`s1-to-${other.id}`)).toMatchObject({
    personId: "s1",
    lastName: "محمدی",
    birthdate: "2015-05-03",
    parentPhone: "0935 typed",
    schoolLink: {
      orgStudentId: "s1",
      fromSchool: ["name", "nationalCode"],
      schoolContact: { parentPhone: "0912", birthdate: "2015-05-03" },
    },
  });
  expect([await readMoveCards(), await addMovedStudent(left.move)]).toEqual([[], false]);
});

test("a move waits while its class is archived or cut off, and goes once the class joins another one of the school", async () => {
  const { id } = await linkedClassroom("other");
  school.links.push({ linkId: "other" });
  school.change({ id: "s1", payload: ZAHRA });
  await run();
  await repositories.classroom.archive(id, "2026-10-06T04:30:00.000Z");
  expect(await readMoveCards()).toEqual([]);
  await repositories.classroom.unarchive(id);
  expect(await readMoveCards()).toHaveLength(1);

  // The office has left her out of one list.
  const links = school.links.splice(0);
  await run();
  expect(await readMoveCards()).toEqual([]);
  school.links.push(...links);
  await run();
  expect(await readMoveCards()).toHaveLength(1);
  await db.classrooms.update(id, { "schoolLink.linkId": "another" });
  expect(await readMoveCards()).toEqual([]);
});

test("a waiting move goes when the school takes the student out again", async () => {
  schoolMoves.add({
    organizationId: "school",
    orgStudentId: "s9",
    fromStudentId: "s1",
    toClassroomId: "link",
  });
  school.change({ id: "s9", moved: true });
  await run();
  expect(schoolMoves.list()).toEqual([]);
});

test("a link that has ended is told once, and returns with what has changed meanwhile", async () => {
  school.links = [];
  expect(await run()).toMatchObject({ unlinked: 1 });
  expect(news()).toMatchObject({ title: "پیوند مدرسه قطع شد", read: false });
  expect(news()?.body).toMatch(/^کلاس «پنجم الف» دیگر به «دبستان بهار» وصل نیست\. /);
  expect(await run()).toMatchObject({ unlinked: 0 });
  school.change({ id: "s1", payload: { ...ZAHRA, lastName: "محمدی" } });
  school.link();
  expect(await run()).toMatchObject({ relinked: 1, corrected: 1 });
  expect((await repositories.classroom.getById("link"))?.schoolLink).not.toHaveProperty("unlinkedAt");
});

test("a restored backup makes the school tell everything anew", async () => {
  school.change({ id: "s1", payload: { ...ZAHRA, lastName: "محمدی" } });
  await run();
  await db.students.update("s1", { lastName: "احمدی" });
  expect(await run()).toMatchObject({ corrected: 0 });
  await writeSyncSettings(db, { syncEpoch: 3 });
  expect(await run()).toMatchObject({ corrected: 1 });
  await run();
  expect(feedCalls().at(-1)?.path).toContain("since=1");
});

test("a page that fails ends the reading, and the next run goes on from there", async () => {
  const pages = [0, 1].map((since) => ({
    changes: [{ entity: "students", id: `new${since}`, payload: { firstName: "تازه", lastName: "وارد" } }],
    nextCursor: since + 1,
    hasMore: true,
  }));
  school.server.answer("GET /organization/links/changes", ({ path }) => {
    return (
      pages[Number(path.slice(-1))] ?? Response.json({ error: { code: "rate_limited" } }, { status: 429 })
    );
  });
  expect(await run()).toMatchObject({ added: 2 });
  await run();
  expect(feedCalls().at(-1)?.path).toContain("since=2");
});

test("rounds come at most once a minute, one at a time", async () => {
  await run();
  expect(await runSchoolChanges()).toBeNull();
  fixClock("2026-10-06T08:01:00+03:30");
  const [first, second] = [runSchoolChanges(), run()];
  expect(first).toBe(second);
  expect(await first).not.toBeNull();
});

test("nothing runs before this page has all that other devices have sent, or where nothing may be written", async () => {
  await repositories.appSettings.patch({ phone: "09120000000" });
  await acknowledgeNotice(db);
  expect(await run()).toBeNull();
  notifyRoundSettled(false);
  expect(await run()).toBeNull();
  notifyRoundSettled(true);
  expect(await run()).not.toBeNull();
  patchSyncStatus({ phase: "running" });
  expect(await run()).toBeNull();
  notifyRoundSettled(true);
  setReadOnlyMode(db.name, true);
  expect(await run()).toBeNull();
});

test("a new timetable waits on a card until it is taken over or put off", async () => {
  const cell = { dayOfWeek: 1, lessonOrder: 1, subjectId: "subj_g5_1" };
  school.schedule = { cells: [cell] };
  await run();
  const [card] = await readScheduleCards();
  expect(card).toMatchObject({ className: "پنجم الف", organizationName: "دبستان بهار", firstTime: true });
  if (!card) return;
  schoolSchedules.later(card.linkId, card.next);
  expect(await readScheduleCards()).toEqual([]);

  school.schedule = { cells: [cell, { ...cell, lessonOrder: 2 }] };
  await run();
  const next = (await readScheduleCards())[0]?.next;
  if (!next) throw new Error("There is no card.");
  const preview = await previewScheduleChange("link", next);
  expect(preview).toMatchObject({ hasOwnSessions: false, conflicts: [], plan: { targets: [{}, {}] } });
  await applyScheduleChange("link", next);
  expect(await repositories.weeklySchedule.getByClassroomId("link")).toHaveLength(2);
  expect(await readScheduleCards()).toEqual([]);
  expect(await previewScheduleChange("missing", next)).toBeNull();
});

async function row(id: string) {
  const found = await student(id);
  if (!found) throw new Error(`There is no ${id}.`);
  return found;
}

/** A second class of the same school. */
async function linkedClassroom(linkId: string) {
  const first = await repositories.classroom.getById("link");
  const classroom = await seedClassroom({ name: "دیگر" });
  const schoolLink = first?.schoolLink && { ...first.schoolLink, linkId, orgClassroomId: linkId };
  await db.classrooms.update(classroom.id, { schoolLink });
  return classroom;
}
