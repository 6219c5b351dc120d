import { acceptAsNewClass } from "@/school/link/accept-offer";
import { runSchoolChanges } from "@/school/link/school-changes";
import { schoolOfferApi } from "@/school/link/school-offer-api";
import { previewSchoolRepair } from "@/school/screens/repair/school-repair";
import { notifyRoundSettled } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import { repositories } from "@/store/repositories/repositories";
import { createId } from "@/store/rules/create-id";
import { addDays, toDateString } from "@/store/rules/dates";
import { seedAttendance } from "@/testing/seed";
import { range } from "./row-parts";
import type { BenchRow } from "./rows";

const CLASSES = 12;
const DAYS = 30;

/** What a school's class lists cost the phone. The server's answers come at once. */
export async function prepareSchoolRows(): Promise<BenchRow[]> {
  answerForSchool();
  for (const number of range(CLASSES)) await accept(`linked-${number}`);
  await doubleClass("linked-0");
  // As after a round of synchronisation: before one, no school is asked.
  notifyRoundSettled(true);
  return [
    {
      name: "12 classes of a school without news",
      limit: "200 ms",
      run: async () => {
        if (!(await runSchoolChanges({ force: true }))) throw new Error("The schools were not asked.");
      },
    },
    {
      name: "a school's class of 40 with 25 lessons",
      limit: "800 ms",
      run: (round) => accept(`accepted-${round}`),
    },
    {
      name: "a class in which 40 students stand twice",
      limit: "1000 ms",
      run: async () => {
        const preview = await previewSchoolRepair("linked-0");
        const suggested = preview?.rows.filter((row) => row.suggested && row.historyTotal === DAYS);
        if (suggested?.length !== 40) throw new Error("The pairs were not found.");
      },
    },
  ];
}

/** Beside each student of the school's list stands the teacher's own row. Attendance went on with the new ones. */
async function doubleClass(classroomId: string): Promise<void> {
  const listed = await repositories.student.getByClassroomId(classroomId);
  await db.students.bulkAdd(
    listed.map(({ firstName, lastName }) => ({
      ...createBaseEntity(),
      personId: createId(),
      classroomId,
      firstName,
      lastName,
      isActive: true,
    })),
  );
  const dates = range(DAYS).map((day) => toDateString(addDays(new Date(2026, 9, 3), day)));
  await seedAttendance(listed, dates);
}

async function accept(offerId: string): Promise<void> {
  const offer = await schoolOfferApi.detail(offerId);
  const outcome = offer.ok ? await acceptAsNewClass(offer.data) : undefined;
  if (outcome?.kind !== "done" || outcome.created < 40) throw new Error("The class didn't arrive.");
}

/** Every class has an offer, a link and itself under one id. The feed tells of all students each time. */
function answerForSchool(): void {
  const send = window.fetch.bind(window);
  window.fetch = async (input, init) => {
    const address = new URL(String(input), location.href);
    const [, path] = /\/organization\/(.*)/.exec(address.pathname) ?? [];
    if (!path) return send(input, init);
    return Response.json(answerTo(path, address.searchParams));
  };
}

function answerTo(path: string, search: URLSearchParams): object {
  if (path === "links") return { links: range(CLASSES).map((number) => ({ linkId: `linked-${number}` })) };
  if (path === "shares") return { shares: [] };
  if (path === "links/changes") {
    const students = studentsOf(search.get("link") ?? "");
    return {
      changes: students.map(({ id, ...payload }) => ({ entity: "students", id, payload })),
      nextCursor: 0,
    };
  }
  const id = path.split("/")[1] ?? "";
  return {
    offerId: id,
    organizationId: "school",
    organizationName: "بهار",
    status: "accepted",
    classroom: { orgClassroomId: id, name: id, grade: 5, yearStart: 1405 },
    students: studentsOf(id),
    schedule: {
      cells: range(25).map((number) => ({
        dayOfWeek: Math.floor(number / 5) + 1,
        lessonOrder: (number % 5) + 1,
        subjectId: `subj_g5_${(number % 8) + 1}`,
      })),
    },
    linkId: id,
    classroomRecordId: id,
  };
}

function studentsOf(id: string) {
  return range(40).map((number) => ({
    id: `${id}-${number}`,
    firstName: "زهرا",
    lastName: `احمدی ${number}`,
    nationalCode: "0012345679",
    parentName: "علی",
    parentPhone: "09121234567",
    extraPhones: [{ owner: "mother", number: "09351234567" }],
    birthdate: "2015-05-03",
  }));
}
