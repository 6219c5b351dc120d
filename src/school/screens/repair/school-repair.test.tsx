import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import type { Classroom, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { SCHOOL_LINK } from "@/testing/school-link";
import { seedAttendance, seedClassroom, seedStudents } from "@/testing/seed";
import { countSchoolDuplicates, pairSchoolDuplicates } from "./school-duplicates";
import { applySchoolRepair, previewSchoolRepair } from "./school-repair";
import { SchoolRepairSheet } from "./school-repair-sheet";

freshDatabase();

const child = (id: string, name: string, nationalCode = "") => {
  const [firstName = "", lastName = ""] = name.split(" ");
  return { id, firstName, lastName, nationalCode };
};

test.each([
  ["a code that has lost its zeros", "12345678", ["0012345678"], "code", true],
  ["a code typed with Persian digits and dashes", "۰۰۱-۲۳۴۵۶ ۷۸", ["0012345678"], "code", true],
  ["only the name", "", [""], "name", false],
  ["the name, but other codes", "0012345678", ["1111111111"], "name", false],
  ["two rows with the code", "0012345678", ["0012345678", "12345678"], undefined, false],
])("a pair by %s", (_, code, own, method, checked) => {
  const olds = own.map((nationalCode, index) => child(`own-${index}`, "مریم نادری", nationalCode));
  const [row] = pairSchoolDuplicates([child("s", "مريم نادری", code)], olds);
  expect(row).toMatchObject({ checked, candidates: olds.map(({ id }) => id) });
  expect(row?.method).toBe(method);
  expect(row?.codeMismatch).toBe(own[0] === "1111111111" ? true : undefined);
});

test("no own row is suggested twice", () => {
  const rows = pairSchoolDuplicates(
    [child("a", "علی رضایی"), child("b", "علی رضایی")],
    [child("own", "علی رضایی")],
  );
  expect(rows.map(({ suggested, candidates }) => [suggested, candidates])).toEqual([
    [undefined, ["own"]],
    [undefined, ["own"]],
  ]);
});

let classroom: Classroom;
let own: Student;
let duplicate: Student;
let server: ReturnType<typeof installServer>;

beforeEach(async () => {
  localStorage.clear();
  server = installServer();
  server.answer("POST /organization/links/link/relink", () => ({ relinked: 1 }));
  classroom = await seedClassroom({ schoolLink: SCHOOL_LINK });
  await repositories.appSettings.patch({ deviceToken: "token-1" });
  const code = { nationalCode: "0012345678" };
  const { organizationId } = SCHOOL_LINK;
  [own] = (await seedStudents(classroom, 1, { firstName: "مریم", lastName: "نادری", ...code })) as [Student];
  [duplicate] = (await seedStudents(classroom, 1, {
    firstName: "مریم سادات",
    lastName: "نادری",
    parentPhone: "09121234567",
    ...code,
  })) as [Student];
  const schoolLink = {
    organizationId,
    orgStudentId: duplicate.id,
    schoolContact: { parentPhone: "09121234567" },
  };
  await db.students.update(duplicate.id, { schoolLink });
  await seedAttendance([own], ["2026-11-08"]);
  await seedAttendance([duplicate], ["2026-11-08", "2026-11-09"], [duplicate.id]);
});

const button = (name: string) => page.getByRole("button", { name, exact: true });

test("a repair waits for the backup, joins the rows, and keeps what both have", async () => {
  let isClosed = false;
  render(
    <SchoolRepairSheet
      classroomId={classroom.id}
      onClose={() => {
        isClosed = true;
      }}
    />,
  );
  await expect.element(page.getByText("۲ ثبت روی ردیف تکراری؛ به ردیف تو می‌رود")).toBeVisible();
  const repair = button("پشتیبان و ترمیم ۱ جفت");
  await expect.element(repair).toBeDisabled();
  await page.getByRole("radio", { name: /ثبت خودم/ }).click();
  await repair.click();
  await button("نه، فایل را نمی‌بینم").click();
  await expect.element(page.getByText("ترمیم انجام نشد؛ هیچ چیز عوض نشد.")).toBeVisible();
  expect(await countSchoolDuplicates(classroom.id)).toBe(1);

  await repair.click();
  await button("بله، فایل ذخیره شد").click();
  await expect.element(page.getByText("ترمیم انجام شد")).toBeVisible();
  await expect.element(page.getByText("مریم سادات نادری: حضور روز ۱۴۰۵/۰۸/۱۷")).toBeVisible();
  expect(await repositories.student.getById(own.id)).toMatchObject({
    firstName: "مریم",
    parentPhone: "09121234567",
    schoolLink: { orgStudentId: duplicate.id, schoolContact: { parentPhone: "09121234567" } },
  });
  expect(await repositories.attendance.getByStudentId(own.id)).toHaveLength(2);
  expect(await repositories.attendance.getByStudentId(duplicate.id)).toHaveLength(1);
  expect(server.bodiesOf("POST /organization/links/link/relink")).toMatchObject([
    { pairs: [{ orgStudentId: duplicate.id, studentRecordId: own.id }] },
  ]);
  expect(await countSchoolDuplicates(classroom.id)).toBe(0);
  await page.getByRole("dialog").getByRole("button", { name: "بستن" }).last().click();
  expect(isClosed).toBe(true);
});

test("a row that was made when the school moved the student here is a duplicate too", async () => {
  const moved = { ...duplicate, id: `s1-to-${classroom.id}` };
  const schoolLink = { organizationId: SCHOOL_LINK.organizationId, orgStudentId: "s1" };
  await db.students.delete(duplicate.id);
  await db.students.add({ ...moved, schoolLink });
  const preview = await previewSchoolRepair(classroom.id);
  expect(preview?.rows).toMatchObject([{ duplicateId: moved.id, orgStudentId: "s1", suggested: own.id }]);
});

test("her row takes what she has typed on the duplicate alone, and its other school years", async () => {
  await db.students.update(own.id, { personId: own.id, parentName: "زهرا", specialNeeds: null } as object);
  const typed = { personId: "last-year", studentNumber: 7, specialNeeds: ["gifted" as const] };
  await db.students.update(duplicate.id, { ...typed, parentName: "رضا", parentPhoneOwner: "mother" });
  const preview = await previewSchoolRepair(classroom.id);
  if (!preview) throw new Error("There is no preview.");
  const pairs = [{ duplicateId: duplicate.id, oldId: own.id }];
  await applySchoolRepair(preview, pairs, new Map(), { ok: true });
  const { parentPhone } = duplicate;
  const joined = { ...typed, firstName: "مریم", parentName: "زهرا", parentPhone, parentPhoneOwner: "mother" };
  expect(await repositories.student.getById(own.id)).toMatchObject(joined);
});

test("nothing is repaired without a backup, or twice from one preview", async () => {
  const preview = await previewSchoolRepair(classroom.id);
  if (!preview) throw new Error("There is no preview.");
  const pairs = [{ duplicateId: duplicate.id, oldId: own.id }];
  const apply = (ok: boolean, wanted = pairs) => applySchoolRepair(preview, wanted, new Map(), { ok });
  await expect(apply(false)).rejects.toThrow("پشتیبان)");
  await expect(apply(true, [{ duplicateId: own.id, oldId: own.id }])).rejects.toThrow("جفت بیرون");
  await db.attendance.where("studentId").equals(own.id).delete();
  server.disconnect();
  server.answer("POST /organization/links/link/relink", () =>
    Promise.reject(new TypeError("Failed to fetch")),
  );
  expect(await apply(true)).toMatchObject({ linked: 1, moved: 2, removed: 1, kept: [], server: "pending" });
  await expect(apply(true)).rejects.toThrow("نقشه");
  expect(await repositories.student.getById(duplicate.id)).toBeNull();
});
