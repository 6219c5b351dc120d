import { beforeEach, expect, test } from "vitest";
import { adoptActiveClassroom, getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { installSchool } from "@/testing/fake-school";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedClassroom, seedLessons, seedStudents } from "@/testing/seed";
import {
  acceptAsMerge,
  acceptAsNewClass,
  declineOffer,
  finishMerge,
  personsForAccept,
  resumeIfPending,
} from "./accept-offer";
import { lastYearsClassOf, newYearRelations } from "./new-year-relations";
import { readPending, writePending } from "./pending-accept";
import { schoolOfferApi } from "./school-offer-api";

freshDatabase();
let school: Awaited<ReturnType<typeof installSchool>>;
beforeEach(async () => {
  localStorage.clear();
  fixClock("2026-10-06T08:00:00+03:30");
  school = await installSchool();
  school.students = [
    { id: "s1", firstName: "زهرا", lastName: "احمدی", nationalCode: "0012345679", parentPhone: "0912" },
    { id: "s2", firstName: " سارا ", lastName: "کریمی", birthdate: "2015-05-03", specialNeeds: ["gifted"] },
    { id: "nameless", firstName: "", lastName: "" },
  ];
});

async function offered() {
  const offers = await schoolOfferApi.offers();
  if (!offers.ok || !offers.data[0]) throw new Error("There is no offer.");
  return offers.data[0];
}

const studentsIn = (classroomId: string) => repositories.student.getByClassroomId(classroomId);
const lesson = (lessonOrder: number, subjectId: string) => ({ dayOfWeek: 1, lessonOrder, subjectId });

test("a new class brings its students, their school files and its timetable, and becomes the first classroom", async () => {
  school.sealsSchoolFile = true;
  school.schedule = { cells: [lesson(1, "subj_g5_1"), lesson(2, "subj_g5_2")] };
  const outcome = await acceptAsNewClass(await offered(), "add", {
    persons: [{ orgStudentId: "s1", person: "known" }],
  });
  expect(outcome).toEqual({
    kind: "done",
    classroomId: "link",
    created: 2,
    paired: 0,
    schedule: { written: 2, keptMine: 0 },
  });
  expect(await repositories.classroom.getById("link")).toMatchObject({
    name: "پنجم الف",
    grade: 5,
    yearStart: 1405,
    academicYear: "۱۴۰۵-۱۴۰۶",
    schoolLink: { linkId: "link", assignmentId: "offer", fromSchool: ["gradeYear"], schoolName: "پنجم الف" },
  });
  expect(await studentsIn("link")).toMatchObject([
    {
      id: "s1",
      personId: "known",
      parentPhoneOwner: "father",
      schoolLink: { fromSchool: ["name", "nationalCode"], schoolContact: { parentPhone: "0912" } },
    },
    { id: "s2", personId: "s2", firstName: "سارا", schoolFile: { specialNeeds: ["gifted"] } },
  ]);
  expect(await getActiveClassroomId()).toBe("link");
  expect(readPending("offer")).toBeNull();
  expect(school.server.bodiesOf("POST /organization/offers/offer/accept")).toEqual([
    { mode: "new", pairs: [], persons: [{ orgStudentId: "s1", personId: "known" }] },
  ]);
});

test.each([
  [{ grade: null, yearStart: null }, "subject", { grade: 1, yearStart: 1405 }],
  [{ grade: 10, branch: "hum" }, "subject", { grade: 10, branch: "hum", mySubjectIds: ["subj_g10_2"] }],
  [{ grade: 5, branch: "hum", name: " " }, "subject", { grade: 5, name: "کلاس دبستان بهار" }],
])("an offer with %o makes a fitting classroom", async (classroom, kind, expected) => {
  Object.assign(school.offer.classroom, classroom);
  Object.assign(school.offer, { kind, subjectIds: ["subj_g10_2", "subj_g11_1", "subj_g5_1"] });
  await acceptAsNewClass(await offered());
  const stored = await repositories.classroom.getById("link");
  expect(stored).toMatchObject(expected);
  expect(stored?.branch).toBe("branch" in expected ? expected.branch : undefined);
  expect(stored?.mySubjectIds?.length).toBe("mySubjectIds" in expected ? 1 : undefined);
});

test("students who stand in another classroom of hers come all the same, as the same persons", async () => {
  const old = await seedClassroom();
  await seedStudents(old, 1, { personId: "person" });
  const [row] = await studentsIn(old.id);
  if (row) await db.students.put({ ...row, id: "s1", deletedAt: "2026-10-01T00:00:00.000Z" });
  expect(await acceptAsNewClass(await offered())).toMatchObject({ created: 2 });
  const ids = (await studentsIn("link")).map(({ id, personId }) => [id, personId]);
  expect(ids).toEqual([
    ["s1-to-link", "person"],
    ["s2", "s2"],
  ]);
  expect(await getActiveClassroomId()).toBe(old.id);
});

test.each(["new", "merge"] as const)(
  "what this device only tried (%s) counts no more once another has joined the class",
  async (mode) => {
    const own = await seedClassroom();
    const [zahra] = await seedStudents(own, 1, { firstName: "زهرا", lastName: "احمدی" });
    const pair = { orgStudentId: "s1", studentRecordId: zahra?.id ?? "", method: "name" } as const;
    await acceptAsMerge(await offered(), own.id, [pair]);
    const before = await db.students.toArray();
    writePending({ offerId: "offer", mode, pairs: [], ...(mode === "merge" && { classroomId: "another" }) });
    expect(await resumeIfPending(await offered())).toEqual({ kind: "elsewhere" });
    expect([await db.students.toArray(), readPending("offer")]).toEqual([before, null]);
  },
);

test("nor before the other device's classroom has arrived here as the school's", async () => {
  const own = await seedClassroom();
  await seedStudents(own, 1, { firstName: "زهرا", lastName: "احمدی" });
  const before = await db.students.toArray();
  school.offer.status = "accepted";
  school.link(own.id);
  writePending({ offerId: "offer", mode: "new", pairs: [] });
  expect(await resumeIfPending(await offered())).toEqual({ kind: "elsewhere" });
  expect(await db.students.toArray()).toEqual(before);
});

test("when the answer to an acceptance gets lost, the class still arrives", async () => {
  const offer = await offered();
  school.server.answer("POST /organization/offers/offer/accept", () => {
    school.offer.status = "accepted";
    school.link();
    return Promise.reject(new TypeError("Failed to fetch"));
  });
  expect(await acceptAsNewClass(offer)).toEqual({ kind: "error", error: "offline" });
  expect(await resumeIfPending(offer)).toBeNull();

  school.server.refuse("POST /organization/offers/offer/accept", 429, { code: "rate_limited" });
  expect(await acceptAsNewClass(offer)).toEqual({ kind: "error", error: "rate_limited" });
  expect(await resumeIfPending(await offered())).toMatchObject({ kind: "done", created: 2 });
  expect(await resumeIfPending(await offered())).toBeNull();
});

test.each(["new", "merge"] as const)(
  "where she has tried it in two ways without an answer, the class arrives as she wanted it last (%s)",
  async (last) => {
    const own = await seedClassroom();
    const offer = await offered();
    const tries = [() => acceptAsMerge(offer, own.id, []), () => acceptAsNewClass(offer)];
    if (last === "merge") tries.reverse();
    school.isOnline = false;
    for (const accept of tries) expect(await accept()).toEqual({ kind: "error", error: "offline" });
    school.isOnline = true;
    school.offer.status = "accepted";
    school.link(last === "merge" ? "link" : own.id);

    const classroomId = last === "merge" ? own.id : "link";
    expect(await resumeIfPending(await offered())).toMatchObject({ kind: "done", classroomId, created: 2 });
    expect(readPending("offer")).toBeNull();
  },
);

test("from a second window, which still shows the offer, no second class comes", async () => {
  const own = await seedClassroom();
  const offer = await offered();
  await acceptAsMerge(offer, own.id, []);
  expect(await acceptAsNewClass(offer)).toEqual({ kind: "elsewhere" });
  expect([readPending("offer"), await db.classrooms.count()]).toEqual([null, 1]);
  // Asked for a new class, the server would forget whom of hers it has in this one.
  expect(school.server.bodiesOf("POST /organization/offers/offer/accept")).toHaveLength(1);
});

/** She is asked about a name while the school's class joins hers. */
async function askAboutNames() {
  const own = await seedClassroom();
  const [student] = await seedStudents(own, 1);
  const offer = await offered();
  const pair = { orgStudentId: "s1", studentRecordId: student?.id ?? "", method: "manual" } as const;
  const asked = await acceptAsMerge(offer, own.id, [pair]);
  if (asked.kind !== "questions") throw new Error(`Not asked: ${asked.kind}`);
  return { own, offer, asked };
}

test("nor once a second window has made it while the first one still asks about names", async () => {
  const { own, offer, asked } = await askAboutNames();
  await acceptAsNewClass(offer);
  expect(await finishMerge(offer, asked, new Map())).toEqual({ kind: "elsewhere" });
  expect(await db.classrooms.get(own.id)).toEqual(own);
});

/** The answer to a new class arrives only after what she does meanwhile. */
function holdNewClass(meanwhile: () => Promise<unknown>, refusal?: Response) {
  school.server.answer("POST /organization/offers/offer/accept", async ({ body }) => {
    if (body.mode === "new") await meanwhile();
    if (body.mode === "new" && refusal) return refusal;
    const classroomRecordId = body.classroomRecordId ?? "link";
    school.offer.status = "accepted";
    school.link(classroomRecordId);
    return { ...school.offer, students: school.students, linkId: "link", classroomRecordId };
  });
}

test("nor where the answer to a new class was still on its way when she joined hers", async () => {
  const own = await seedClassroom();
  const offer = await offered();
  holdNewClass(() => acceptAsMerge(offer, own.id, []));
  expect(await acceptAsNewClass(offer)).toEqual({ kind: "elsewhere" });
  expect([readPending("offer"), await db.classrooms.count()]).toEqual([null, 1]);
});

test("a late refusal doesn't end what another try has left to finish", async () => {
  const own = await seedClassroom();
  const [student] = await seedStudents(own, 1);
  const offer = await offered();
  const pair = { orgStudentId: "s1", studentRecordId: student?.id ?? "", method: "manual" } as const;
  const refusal = Response.json({ error: { code: "rate_limited" } }, { status: 429 });
  holdNewClass(() => acceptAsMerge(offer, own.id, [pair]), refusal);
  expect(await acceptAsNewClass(offer)).toEqual({ kind: "error", error: "rate_limited" });
  expect(await resumeIfPending(await offered())).toMatchObject({ kind: "questions" });
});

test("of two classes that join hers at the same moment one comes as a new one", async () => {
  const { own, offer, asked } = await askAboutNames();
  const another = { ...offer, offerId: "another" };
  school.server.answer("POST /organization/offers/another/accept", () => ({
    ...another,
    linkId: "second",
    classroomRecordId: "second",
  }));
  const outcomes = await Promise.all([offer, another].map((each) => finishMerge(each, asked, new Map())));
  expect(outcomes).toMatchObject([{ classroomId: own.id }, { classroomId: "second" }]);
});

test("a classroom that has joined another class in a second window stays with it, and the school's comes as a new one", async () => {
  const own = await seedClassroom({ schoolLink: SCHOOL_LINK });
  expect(await acceptAsMerge(await offered(), own.id, [])).toMatchObject({
    kind: "done",
    classroomId: "link",
  });
  expect(await db.classrooms.get(own.id)).toEqual(own);
});

test.each([
  ["already_accepted", { kind: "elsewhere" }],
  ["classroom_archived", { kind: "error", error: "classroom_archived" }],
])("after %s nothing is left to finish", async (code, outcome) => {
  school.server.refuse("POST /organization/offers/offer/accept", 409, { code });
  expect(await acceptAsNewClass(await offered())).toEqual(outcome);
  expect([readPending("offer"), await db.classrooms.count()]).toEqual([null, 0]);
});

test("in a read-only account nothing is accepted that couldn't be stored", async () => {
  const offer = await offered();
  setReadOnlyMode(db.name, true);
  await expect(acceptAsNewClass(offer)).rejects.toThrow("فقط‌خواندنی");
  expect([school.offer.status, readPending("offer")]).toEqual(["pending", null]);
});

test("a list with a hole is put together from the feed, without those who have left", async () => {
  const [first, second] = school.students;
  school.students = [{ id: "", firstName: "بی", lastName: "شناسه" }];
  school.change({ id: "s1", payload: { ...first, firstName: "نام قدیم" } }, { id: "s2", payload: second });
  school.change({ id: "s1", payload: first }, { id: "s2", moved: true });
  expect(await acceptAsNewClass(await offered())).toMatchObject({ kind: "done", created: 1 });
  expect(await studentsIn("link")).toMatchObject([{ id: "s1", firstName: "زهرا" }]);
});

test("her own class keeps its students and lessons, and where names differ she decides", async () => {
  const own = await seedClassroom({ yearStart: 1405 });
  await seedLessons(own, [lesson(1, "mine")]);
  const [zahra, sara, other] = await seedStudents(own, 3, {
    parentPhone: "0935",
    parentPhoneOwner: "mother",
  });
  if (!zahra || !sara || !other) throw new Error("There are no students.");
  await repositories.student.update({ ...sara, firstName: "سارا", lastName: "کریمی" });
  school.schedule = { cells: [lesson(1, "theirs"), lesson(2, "theirs")] };
  const pairs = [
    { orgStudentId: "s1", studentRecordId: zahra.id, method: "manual" as const },
    { orgStudentId: "s2", studentRecordId: sara.id, method: "name" as const },
  ];
  school.students.push({ id: "s3", firstName: "تازه", lastName: "وارد", parentPhone: "0913" });
  const asked = await acceptAsMerge(await offered(), own.id, pairs, "add", [
    { orgStudentId: "s1", person: "p1" },
    { orgStudentId: "s3", person: "p3" },
  ]);
  if (asked.kind !== "questions") throw new Error(`Not asked: ${asked.kind}`);
  expect(asked.questions).toEqual([
    {
      orgStudentId: "s1",
      studentRecordId: zahra.id,
      fields: ["name"],
      school: { firstName: "زهرا", lastName: "احمدی", nationalCode: "0012345679" },
      mine: { firstName: zahra.firstName, lastName: zahra.lastName, nationalCode: "" },
    },
  ]);
  expect(await repositories.classroom.getById(own.id)).not.toHaveProperty("schoolLink");
  expect(await resumeIfPending(await offered())).toMatchObject({ kind: "questions" });

  const done = await finishMerge(await offered(), asked, new Map([["s1", { name: "mine" }]]));
  expect(done).toMatchObject({ created: 1, paired: 2, schedule: { written: 1, keptMine: 1 } });
  const rows = new Map((await studentsIn(own.id)).map((row) => [row.id, row]));
  expect(rows.get(zahra.id)).toMatchObject({
    firstName: zahra.firstName,
    nationalCode: "0012345679",
    parentPhone: "0935",
    schoolLink: { orgStudentId: "s1", fromSchool: ["nationalCode"], schoolContact: { parentPhone: "0912" } },
  });
  expect(rows.get(sara.id)?.schoolLink?.fromSchool).toEqual(["name"]);
  expect(rows.get("s3")).toMatchObject({
    personId: "p3",
    schoolLink: { schoolContact: { parentPhone: "0913" } },
  });
  expect(rows.get(other.id)).not.toHaveProperty("schoolLink");
  expect(readPending("offer")).toBeNull();
});

test("a pair whose student the school doesn't list leaves everything as it is", async () => {
  const own = await seedClassroom();
  const pairs = [{ orgStudentId: "gone", studentRecordId: "mine", method: "manual" as const }];
  await expect(acceptAsMerge(await offered(), own.id, pairs)).rejects.toThrow(
    "فهرست مدرسه کامل نرسید (1 جفت بی ردیف)",
  );
  await expect(acceptAsMerge(await offered(), "missing", [])).rejects.toThrow("کلاس پیدا نشد");
  expect(await db.students.count()).toBe(0);
  expect(await repositories.classroom.getById(own.id)).not.toHaveProperty("schoolLink");
  expect(readPending("offer")).not.toBeNull();
});

test("joined to another class of its school, her class lets go of the students of the one before", async () => {
  const own = await seedClassroom();
  const schoolLink = { organizationId: "school", orgStudentId: "before", fromSchool: ["name" as const] };
  const [student] = await seedStudents(own, 1, { schoolLink });
  await acceptAsMerge(await offered(), own.id, []);
  const stored = await repositories.student.getById(student?.id ?? "");
  expect(stored?.schoolLink).toEqual({ ...schoolLink, departed: "left" });
});

test("a joining that was left half-way ends also when the office has taken a paired student out meanwhile", async () => {
  const own = await seedClassroom();
  const pairs = [{ orgStudentId: "gone", studentRecordId: "mine", method: "manual" as const }];
  await expect(acceptAsMerge(await offered(), own.id, pairs)).rejects.toThrow("1 جفت بی ردیف");
  expect(await resumeIfPending(await offered())).toMatchObject({ kind: "done", created: 2, paired: 0 });
});

test.each(["deleted", "archived", "joined to another class"])(
  "where the classroom that was to join is %s half-way, the school's comes as a new one, also when the network drops first",
  async (end) => {
    const own = await seedClassroom();
    const [student] = await seedStudents(own, 1, { firstName: "زهرا", lastName: "نوری" });
    const pair = { orgStudentId: "s1", studentRecordId: student?.id ?? "", method: "manual" } as const;
    expect(await acceptAsMerge(await offered(), own.id, [pair])).toMatchObject({ kind: "questions" });
    if (end === "deleted") await repositories.classroom.delete(own.id);
    else if (end === "archived") await repositories.classroom.archive(own.id, "2026-10-06T04:30:00.000Z");
    else await db.classrooms.update(own.id, { schoolLink: { ...SCHOOL_LINK, linkId: "another" } });
    const ended = await db.classrooms.get(own.id);
    school.detail = { knownPersons: [{ orgStudentId: "s1", personId: student?.personId }] };

    const accept = "POST /organization/offers/offer/accept";
    school.server.answer(accept, () => Promise.reject(new TypeError("Failed to fetch")));
    expect(await resumeIfPending(await offered())).toEqual({ kind: "error", error: "offline" });
    const { offer, students } = school;
    school.server.answer(accept, () => ({ ...offer, students, linkId: "link", classroomRecordId: "link" }));
    expect(await resumeIfPending(await offered())).toMatchObject({ kind: "done", classroomId: "link" });
    expect(await studentsIn("link")).toMatchObject([{ id: "s1", personId: student?.personId }, { id: "s2" }]);
    expect([await db.classrooms.get(own.id), readPending("offer")]).toEqual([ended, null]);
  },
);

test.each(["new", "merge"] as const)(
  "what this device only tried (%s) leaves the timetable of a class that has come from another",
  async (mode) => {
    const own = await seedClassroom();
    school.schedule = { cells: [lesson(1, "theirs")] };
    if (mode === "new") await acceptAsNewClass(await offered(), "keep");
    else await acceptAsMerge(await offered(), own.id, [], "keep");
    const classroomId = mode === "new" ? "link" : own.id;
    writePending({
      offerId: "offer",
      mode,
      pairs: [],
      scheduleMode: "replace",
      ...(mode === "merge" && { classroomId }),
    });
    await resumeIfPending(await offered());
    expect(await repositories.weeklySchedule.getByClassroomId(classroomId)).toEqual([]);
    expect(readPending("offer")).toBeNull();
  },
);

test("last year's class of the same children is found, and archived once the new one stands", async () => {
  const lastYear = await seedClassroom({ yearStart: 1404, name: "پارسال" });
  await seedStudents(lastYear, 1, { personId: "p1" });
  const carried = await seedClassroom({ yearStart: 1405, name: "امسال" });
  const other = await seedClassroom({ yearStart: 1405, name: "دیگر" });
  const persons = ["p1", "p2", "p3"].map((person) => ({ orgStudentId: person, person }));
  expect(await newYearRelations(await offered(), persons)).toMatchObject({
    successor: null,
    predecessor: { id: lastYear.id },
  });
  await seedStudents(other, 1, { personId: "p2" });
  const [first] = await seedStudents(carried, 1, { personId: "p1" });
  await seedStudents(carried, 1, { personId: "p3" });
  expect(await newYearRelations(await offered(), persons)).toMatchObject({ successor: { id: carried.id } });
  // A row that wasn't synchronised when she joined the school is all that the server knows.
  const byRow = [{ orgStudentId: "s1", person: first?.id ?? "" }];
  expect(await newYearRelations(await offered(), byRow)).toMatchObject({
    successor: { id: carried.id },
    predecessor: { id: lastYear.id },
  });

  await adoptActiveClassroom(lastYear.id);
  await acceptAsNewClass(await offered(), "add", { persons, archiveClassroomId: lastYear.id });
  expect(await repositories.classroom.getById(lastYear.id)).toHaveProperty("archivedAt");
  expect(await getActiveClassroomId()).toBe("link");
});

test("last year's class is archived also where the page was closed as soon as the new one stood", async () => {
  const lastYear = await seedClassroom({ yearStart: 1404 });
  await acceptAsNewClass(await offered());
  writePending({ offerId: "offer", mode: "new", pairs: [], archiveClassroomId: lastYear.id });
  await resumeIfPending(await offered());
  expect(await repositories.classroom.getById(lastYear.id)).toHaveProperty("archivedAt");
  expect([await getActiveClassroomId(), readPending("offer")]).toEqual(["link", null]);
});

test("but not where she has joined the school's class to it on another device", async () => {
  const lastYear = await seedClassroom({ yearStart: 1404 });
  await acceptAsMerge(await offered(), lastYear.id, []);
  writePending({ offerId: "offer", mode: "new", pairs: [], archiveClassroomId: lastYear.id });
  expect(await resumeIfPending(await offered())).toEqual({ kind: "elsewhere" });
  expect(await repositories.classroom.getById(lastYear.id)).not.toHaveProperty("archivedAt");
});

test("of two classes that she had in the grade last year none is taken for the one before", async () => {
  const lastYear = { yearStart: 1404, schoolLink: SCHOOL_LINK };
  const first = await seedClassroom(lastYear);
  expect(await lastYearsClassOf(await offered())).toMatchObject({ id: first.id });
  await seedClassroom(lastYear);
  expect(await lastYearsClassOf(await offered())).toBeNull();
});

test("a declined offer changes nothing here, and a paired student needs no known person", async () => {
  const offer = await offered();
  expect(await declineOffer(offer)).toEqual({ ok: true });
  school.isOnline = false;
  expect(await declineOffer(offer)).toEqual({ ok: false, error: "offline" });
  const pairs = [{ orgStudentId: "a", studentRecordId: "mine", method: "name" as const }];
  const known = ["a", "b"].map((id) => ({ orgStudentId: id, person: id }));
  expect(personsForAccept(known, pairs)).toEqual([{ orgStudentId: "b", person: "b" }]);
});
