import { expect, test } from "vitest";
import { startOffice, TEACHER } from "../testing/office";
import { operate } from "../testing/operate";

const NEW = { mode: "new", pairs: [] };
const NOTHING = { behavior: false, behaviorReason: false, meetings: false, notes: false };

type Device = Awaited<ReturnType<Awaited<ReturnType<typeof startOffice>>["signIn"]>>;

async function offersOf({ get }: Device) {
  const { offers } = await get("offers");
  return offers as { offerId: string; status: string; classroom: { name: string } }[];
}
async function offerOf(device: Device, name = "سوم الف") {
  const offer = (await offersOf(device)).find(({ classroom }) => classroom.name === name);
  return offer?.offerId ?? "none";
}
async function accept(device: Device, name?: string, body: object = NEW) {
  return device.post(`offers/${await offerOf(device, name)}/accept`, body);
}
/** What the feed tells after the cursor: the students by name, or by what became of them. */
async function news(device: Device, linkId: string, since = 0) {
  const { changes, nextCursor } = await device.get(`links/changes?link=${linkId}&since=${since}`);
  const told = changes.map((change: Record<string, unknown> & { payload: Record<string, string> | null }) => {
    if (change.moved || change.deleted) return change.moved ? "moved" : "left";
    return change.payload?.firstName ?? change.payload?.name;
  });
  return { told, nextCursor, changes };
}

test("a class that is offered shows names only, and once accepted all that the school has", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const offers = await offersOf(device);
  expect(offers).toMatchObject([
    { status: "pending", kind: "homeroom", subjectIds: [], organizationName: "دبستان بهار" },
    { kind: "subject", subjectIds: ["subj_g7_7"], classroom: { grade: 7, yearStart: 1405, branch: null } },
  ]);

  const id = await offerOf(device);
  const detail = await device.get(`offers/${id}`);
  expect(detail.students).toEqual([
    { id: expect.any(String), firstName: "زهرا", lastName: "احمدی", hasNationalCode: true },
    { id: expect.any(String), firstName: "سارا", lastName: "کریمی", hasNationalCode: false },
  ]);
  expect(detail.schedule.cells).toHaveLength(2);

  const accepted = await device.post(`offers/${id}/accept`, NEW);
  expect(accepted).toMatchObject({
    status: "accepted",
    students: [
      { nationalCode: "1234567891", parentPhone: "09350000001", parentPhoneOwner: "mother" },
      { id: detail.students[1].id },
    ],
  });
  const { links } = await device.get("links");
  expect(links).toEqual([
    {
      linkId: accepted.linkId,
      classroomRecordId: accepted.classroomRecordId,
      organizationId: "bahar",
      organizationName: "دبستان بهار",
      orgClassroomId: accepted.classroom.orgClassroomId,
      linkedAt: expect.any(String),
    },
  ]);
});

test("a lost answer is asked for again, and the last acceptance counts on the same link", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const id = await offerOf(device);
  const first = await device.post(`offers/${id}/accept`, NEW);
  const second = await device.post(`offers/${id}/accept`, NEW);
  expect(second).toEqual(first);
  const merged = await device.post(`offers/${id}/accept`, {
    mode: "merge",
    classroomRecordId: "own",
    pairs: [],
  });
  expect(merged).toMatchObject({ linkId: first.linkId, classroomRecordId: "own" });
});

test("after an acceptance the other devices wait for that one, unless it is signed out", async () => {
  const office = await startOffice();
  await office.send();
  const [device, other] = [await office.signIn(), await office.signIn()];
  const id = await offerOf(device);
  await accept(device);
  expect(await offersOf(device)).toMatchObject([{ offerId: id, status: "accepted" }, { status: "pending" }]);
  expect(await offersOf(other)).toMatchObject([{ status: "pending", classroom: { name: "هفتم یک" } }]);
  for (const refused of [
    await other.post(`offers/${id}/accept`, NEW),
    await other.post(`offers/${id}/decline`),
  ])
    expect(refused.error.code).toBe("already_accepted");
  expect((await other.get("links")).links).toHaveLength(1);

  const body = { deviceId: device.deviceId, logout: true };
  await office.server.call("POST", "/devices/revoke", { token: device.token, body });
  expect(await offersOf(other)).toMatchObject([{ offerId: id, status: "accepted" }, { status: "pending" }]);
  expect((await other.post(`offers/${id}/accept`, NEW)).status).toBe("accepted");
});

test("each import tells the devices only what has changed, and every student keeps her id", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const { linkId, students } = await accept(device);
  const { linkId: otherLink } = await accept(device, "هفتم یک");
  const { told, nextCursor } = await news(device, linkId);
  expect(told).toEqual(["سوم الف", "زهرا", "سارا"]);
  expect((await news(device, linkId, nextCursor)).told).toEqual([]);

  const columns = "کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی,کد ملی,موبایل مادر";
  // The clock may have been set back, or the database to a copy.
  office.server.advance(-3_600_000);
  expect(
    await office.send({
      "students.csv": `${columns}\n7A,۱,زهرا,احمدی,1234567891,09350000001\n3A,4,رها,نوری,,`,
    }),
  ).toContain("students: 1 new, 1 moved, 2 missing");
  const next = await news(device, linkId, nextCursor);
  expect(next.told).toEqual(["رها", "moved", "left"]);
  expect(next.changes[1].id).toBe(students[0].id);
  expect((await news(device, otherLink, nextCursor)).changes).toMatchObject([
    { id: students[0].id, payload: { firstName: "زهرا" } },
    { deleted: true, payload: null },
  ]);

  await office.send({ "students.csv": `${columns}\n3A,1,زهرا,احمدی,1234567891,\n3A,02,سارا,کریمی,,` });
  const last = await news(device, linkId, next.nextCursor);
  expect(last.told).toEqual(["زهرا", "سارا", "left"]);
  expect(last.changes.slice(0, 2).map(({ id }: { id: string }) => id)).toEqual(
    students.map(({ id }: { id: string }) => id),
  );
});

test("students of her own are found by their national codes, and a row is only one student of the school", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const id = await offerOf(device);
  const [zahra, sara] = (await device.get(`offers/${id}`)).students;
  const row = (recordId: string, payload: object) => ({
    entity: "students",
    id: recordId,
    op: "upsert",
    baseSeq: 0,
    editedAt: "2026-10-10T04:00:00.000Z",
    payload: { classroomId: "own", ...payload },
  });
  const changes = [
    row("own-1", { nationalCode: "۱۲۳۴۵۶۷۸۹۱", personId: "last-year" }),
    row("own-2", { schoolLink: { organizationId: "bahar", orgStudentId: sara.id } }),
    row("elsewhere", { nationalCode: "1234567891", classroomId: "another" }),
  ];
  const body = { batchId: "b", deviceTime: "2026-10-10T04:30:00.000Z", changes };
  await office.server.call("POST", "/sync/push", { token: device.token, body });

  expect(await device.get(`offers/${id}?classroomId=own`)).toMatchObject({
    pairs: [
      { orgStudentId: sara.id, studentRecordId: "own-2", method: "person" },
      { orgStudentId: zahra.id, studentRecordId: "own-1", method: "bidx" },
    ],
    ambiguous: [],
  });
  const merge = (studentRecordId: string) =>
    device.post(`offers/${id}/accept`, {
      mode: "merge",
      classroomRecordId: "own",
      pairs: [{ orgStudentId: zahra.id, studentRecordId, method: "manual" }],
    });
  expect((await merge("own-2")).error.code).toBe("link_conflict");
  const { linkId, knownPersons } = await merge("own-1");
  expect(knownPersons).toEqual([{ orgStudentId: zahra.id, personId: "last-year" }]);
  const relink = {
    pairs: [
      { orgStudentId: sara.id, studentRecordId: "not-there-yet" },
      { orgStudentId: "nobody", studentRecordId: "x" },
    ],
  };
  expect(await device.post(`links/${linkId}/relink`, relink)).toEqual({ relinked: 1 });
});

test("a feed longer than a page goes on where it ended", async () => {
  const office = await startOffice();
  const rows = Array.from({ length: 250 }, (_, index) => `3A,${index + 1},نام ${index},نوری`);
  await office.send({ "students.csv": ["کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی", ...rows].join("\n") });
  const device = await office.signIn();
  const { linkId } = await accept(device);
  const first = await device.get(`links/changes?link=${linkId}&since=0`);
  const second = await device.get(`links/changes?link=${linkId}&since=${first.nextCursor}`);
  expect([first.changes.length, first.hasMore, second.changes.length, second.hasMore]).toEqual([
    200,
    true,
    51,
    false,
  ]);
});

test("without her line a teacher's link ends, and with it the same one holds again", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const { linkId } = await accept(device);
  const open = await offerOf(device, "هفتم یک");
  const without = { "teachers.csv": "کد کلاس,موبایل,درس‌ها" };
  const all = { "teachers.csv": `کد کلاس,موبایل,درس‌ها\n3A,${TEACHER},\n7A,${TEACHER},` };
  expect(await office.send(without)).toContain("teachers: 2 missing");
  expect([await offersOf(device), (await device.get("links")).links]).toEqual([[], []]);
  expect((await device.get(`links/changes?link=${linkId}&since=0`)).error.code).toBe("link_not_found");
  expect((await device.post(`offers/${open}/accept`, NEW)).error.code).toBe("offer_not_found");

  await office.send(all);
  expect((await device.get("links")).links).toMatchObject([{ linkId }]);
  expect(await offerOf(device, "هفتم یک")).toBe(open);

  // Only whoever has refused is asked anew.
  await device.post(`links/${linkId}/leave`);
  for (const _ of [1, 2]) expect(await device.post(`offers/${open}/decline`)).toEqual({});
  await office.send();
  expect(await offersOf(device)).toEqual([]);
  await office.send(without);
  await office.send(all);
  expect(await offersOf(device)).toMatchObject([{ status: "pending" }, { status: "pending" }]);
  expect((await accept(device)).linkId).not.toBe(linkId);
});

test("a new school year archives the earlier one, and knows whom the teacher has had before", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const missed = await offerOf(device, "هفتم یک");
  const { students } = await accept(device, undefined, {
    mode: "merge",
    classroomRecordId: "own",
    pairs: [
      {
        orgStudentId: (await device.get(`offers/${await offerOf(device)}`)).students[0].id,
        studentRecordId: "zahra",
      },
    ],
  });
  office.nextYear();
  expect(await office.send()).toContain("The classes of 1405 are archived.");
  expect((await device.get("links")).links).toHaveLength(1);
  expect((await device.post(`offers/${missed}/accept`, NEW)).error.code).toBe("classroom_archived");

  const offers = await offersOf(device);
  expect(offers.map(({ status }) => status)).toEqual(["accepted", "pending", "pending"]);
  const detail = await device.get(
    `offers/${offers.find(({ status, classroom }) => status === "pending" && classroom.name === "سوم الف")?.offerId}`,
  );
  expect(detail.students[0].id).not.toBe(students[0].id);
  expect(detail.knownPersons).toEqual([
    { orgStudentId: detail.students[0].id, personId: "zahra" },
    { orgStudentId: detail.students[1].id, personId: students[1].id },
  ]);

  // Also who comes to a class that she has accepted already.
  const { linkId } = await device.post(`offers/${offers.at(-1)?.offerId}/accept`, NEW);
  await office.send({
    "students.csv": "کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی\n3A,2,سارا,کریمی\n7A,1,زهرا,احمدی",
  });
  const { changes } = await news(device, linkId);
  expect(changes).toContainEqual(
    expect.objectContaining({ payload: expect.objectContaining({ firstName: "زهرا", personId: "zahra" }) }),
  );
});

test("whom she has had for years is found in her own class, also where the school was joined before that was synchronised", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const [zahra] = (await device.get(`offers/${await offerOf(device)}`)).students;
  const pair = { orgStudentId: zahra.id, studentRecordId: "last-year" };
  await accept(device, undefined, { mode: "merge", classroomRecordId: "own", pairs: [pair] });
  const row = (id: string, classroomId: string) => ({
    entity: "students",
    id,
    op: "upsert",
    baseSeq: 0,
    editedAt: "2026-10-10T04:00:00.000Z",
    payload: { classroomId, personId: "first-year" },
  });
  const changes = [row("last-year", "own"), row("this-year", "next")];
  const body = { batchId: "b", deviceTime: "2026-10-10T04:30:00.000Z", changes };
  await office.server.call("POST", "/sync/push", { token: device.token, body });

  office.nextYear();
  await office.send();
  const offer = (await offersOf(device)).find(
    ({ status, classroom }) => status === "pending" && classroom.name === "سوم الف",
  );
  const { pairs } = await device.get(`offers/${offer?.offerId}?classroomId=next`);
  expect(pairs).toMatchObject([{ studentRecordId: "this-year", method: "person" }]);
});

test("a school sees nothing until the teacher allows it, and each choice is kept", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const { linkId } = await accept(device);
  const off = { linkId, aggregate: false, detail: false, categories: NOTHING };
  expect((await device.get("shares")).shares).toEqual([
    { ...off, grantedAt: null, revokedAt: null, updatedAt: null },
  ]);
  const choose = (choice: object) => device.post(`shares/${linkId}`, { ...off, ...choice, consentText: 7 });
  const at = "2026-10-10T04:30:00.000Z";
  const reason = { ...NOTHING, behaviorReason: true, notes: true };
  expect((await choose({ detail: true, categories: reason })).share).toEqual({
    ...off,
    detail: true,
    categories: { ...NOTHING, notes: true },
    grantedAt: at,
    revokedAt: null,
    updatedAt: at,
  });
  expect(await operate(office.server, "school", "--id", "bahar")).toContain("may be seen: students, notes");
  office.server.advance(1000);
  expect((await choose({ categories: reason })).share).toMatchObject({
    ...off,
    grantedAt: at,
    revokedAt: "2026-10-10T04:30:01.000Z",
  });
  await choose({ detail: true });
  await device.post(`links/${linkId}/leave`);
  expect(await operate(office.server, "school", "--id", "bahar")).not.toContain("may be seen");
});

test("nobody reaches a school without the number that it has named", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  const { linkId } = await accept(device);
  const open = await offerOf(device, "هفتم یک");

  const { token } = await office.server.register();
  const nameless = async (path: string) =>
    (await office.server.call("GET", `/organization/${path}`, { token })).answer;
  expect(await nameless("offers")).toEqual({ offers: [] });
  expect((await nameless("links")).error.code).toBe("phone_required");

  const stranger = await office.signIn("09127654321");
  expect(await offersOf(stranger)).toEqual([]);
  const refusals = [
    await stranger.get(`offers/${open}`),
    await stranger.post(`offers/${open}/accept`, NEW),
    await stranger.get(`links/changes?link=${linkId}&since=0`),
    await stranger.post(`links/${linkId}/leave`),
    await stranger.post(`shares/${linkId}`, {
      aggregate: true,
      detail: true,
      categories: NOTHING,
      consentText: 7,
    }),
  ];
  expect(refusals.map(({ error }) => error.code)).toEqual([
    "offer_not_found",
    "offer_not_found",
    "link_not_found",
    "link_not_found",
    "link_not_found",
  ]);
});

test("deleting the account takes the links along, and the offers wait again", async () => {
  const office = await startOffice();
  await office.send();
  const device = await office.signIn();
  await accept(device);
  await office.server.call("POST", "/account/delete", { token: device.token, body: { confirm: "حذف" } });
  const again = await office.signIn();
  expect((await again.get("links")).links).toEqual([]);
  expect(await offersOf(again)).toMatchObject([{ status: "pending" }, { status: "pending" }]);
});
