import { createHash } from "node:crypto";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import type { ContentIndexFile, ContentManifest, ContentPackageFile } from "@/content/model/content-files";
import { addDays, getDayOfWeek, getSchoolMonth, jalaliOfDate, parseDateLocal } from "@/store/rules/dates";
import { DEFAULT_SUBJECTS } from "@/store/rules/default-subjects";
import { getCurrentWeekParity } from "@/store/rules/parity";
import { calendarService } from "@/store/rules/school-calendar";
import { BUILT_IN_TIMETABLES } from "@/timetable/model/built-in-timetables";
import { getRequiredSessions } from "@/timetable/model/weekly-hours";
import { operate } from "../testing/operate";
import { startTestServer, temporaryFolder } from "../testing/test-server";
import { publishOwnPlans, readOwnPlans } from "./own-plans";

type Server = Awaited<ReturnType<typeof startTestServer>>;
type Plans = Record<string, string[]>;

/** A month's topics of one subject. An id that ends with "!" has another text, one with "?" no plan. */
function monthText(month: string, ids: string[]): string {
  const topics = ids.map((id) => {
    const plan = id.endsWith("?") ? "" : `## روش تدریس\n${id}`;
    return `# جمع\nشناسه: ${id.replace(/[!?]$/, "")}\nفصل: ۱\nصفحه: ۱\n${plan}`;
  });
  return `درس: ریاضی\nبخش: ${month}\n${topics.join("\n")}`;
}

function folderOf(plans: Plans): string {
  const folder = temporaryFolder();
  for (const [month, ids] of Object.entries(plans))
    writeFileSync(join(folder, `${month}.md`), monthText(month, ids));
  return folder;
}

async function publish(server: Server, plans: Plans): Promise<string[]> {
  const printed = await operate(server, "plans", "--grade", "3", "--folder", folderOf(plans));
  const [, ...sections] = printed.split("\n\n")[0]?.split("\n") ?? [];
  return sections.map((line) => line.trim());
}

async function openPhone(server: Server) {
  const { token } = await server.register();
  const get = async <T>(call: string, url: string) =>
    (await (await fetch(new URL(url, `${server.address}/api/v1${call}`))).json()) as T;
  return {
    token,
    manifest: async (): Promise<ContentManifest> =>
      (await server.call("GET", "/content/manifest?grade=3", { token })).answer,
    async index() {
      const url = (await this.manifest()).index?.url ?? "";
      return get<ContentIndexFile>("/content/manifest?grade=3", url);
    },
    async section(section: number) {
      const body = { grade: 3, section };
      const { answer } = await server.call("POST", "/content/download-url", { token, body });
      return get<ContentPackageFile>("/content/download-url", answer.url);
    },
  };
}

test("a phone gets the syllabus and the plans, byte for byte", async () => {
  const server = await startTestServer();
  const phone = await openPhone(server);
  expect(await phone.manifest()).toEqual({ packages: [], currentSection: 1 });

  await publish(server, { مهر: ["a", "b?"], آبان: ["c"], آذر: ["d?"] });
  const { packages, index } = await phone.manifest();
  expect(packages).toEqual([
    { section: 1, version: 1, topicCount: 1, sizeBytes: expect.any(Number) },
    { section: 2, version: 1, topicCount: 1, sizeBytes: expect.any(Number) },
  ]);
  expect((await phone.index()).topics.map((topic) => [topic.id, topic.isPlanPublished])).toEqual([
    ["g3-a", true],
    ["g3-b", false],
    ["g3-c", true],
    ["g3-d", false],
  ]);
  const { topics, ...head } = await phone.section(1);
  expect(head).toEqual({ grade: 3, section: 1 });
  expect(topics).toMatchObject([{ id: "g3-a", topic: "جمع", teachingMethod: "a", source: "package" }]);
  for (const stamp of ["createdAt", "updatedAt", "deletedAt", "version"])
    expect(topics[0]).not.toHaveProperty(stamp);

  const address = `${server.address}/api/v1/content/${index?.url}`;
  for (const encoding of ["gzip", "identity"]) {
    const file = await fetch(address, { headers: { "Accept-Encoding": encoding } });
    const bytes = Buffer.from(await file.arrayBuffer());
    expect(file.headers.get("Content-Encoding") ?? "identity").toBe(encoding);
    expect(file.headers.get("Cache-Control")).toContain("immutable");
    expect(createHash("sha256").update(bytes).digest("hex")).toBe(index?.checksum);
  }
  expect((await fetch(`${address}0`)).status).toBe(404);
});

test("a section's version rises with its plans alone, and never comes back", async () => {
  const server = await startTestServer();
  const phone = await openPhone(server);
  const first = { مهر: ["a", "b"], آبان: ["c"] };
  expect(await publish(server, first)).toEqual(["مهر: new, version 1", "آبان: new, version 1"]);
  expect(await publish(server, first)).toEqual(["مهر: unchanged, version 1", "آبان: unchanged, version 1"]);
  const yesterday = (await phone.manifest()).index?.url;

  const grown = { مهر: ["a", "b", "new"], آبان: ["c"] };
  expect(await publish(server, grown)).toEqual(["مهر: changed, version 2", "آبان: unchanged, version 1"]);
  expect((await phone.section(2)).topics).toMatchObject([{ id: "g3-c", planOrder: 3 }]);
  expect((await phone.index()).topics.map(({ planOrder }) => planOrder)).toEqual([0, 1, 2, 3]);
  expect((await fetch(`${server.address}/api/v1/content/${yesterday}`)).status).toBe(200);

  expect(await publish(server, { مهر: ["a!", "b"] })).toEqual([
    "مهر: changed, version 3",
    "آبان: gone; phones keep it",
  ]);
  expect((await phone.manifest()).packages).toMatchObject([{ section: 1, version: 3 }]);
  expect(await publish(server, { مهر: ["a", "b"], آبان: ["c!"] })).toEqual([
    "مهر: changed, version 4",
    "آبان: new, version 2",
  ]);
});

test("a folder with a mistake changes nothing, and one that is only checked neither", async () => {
  const server = await startTestServer();
  const phone = await openPhone(server);
  await expect(publish(server, { مهر: ["a"], آبان: ["c", "نه"] })).rejects.toThrow(/آبان\.md:10: "نه"/);
  const checked = await operate(
    server,
    "plans",
    "--grade",
    "3",
    "--folder",
    folderOf({ مهر: ["a"] }),
    "--check",
  );
  expect(checked).toContain("مهر.md:3: هیچ گام تدریسی ندارد");
  expect((await phone.manifest()).index).toBeUndefined();
  await expect(operate(server, "plans", "--grade", "7", "--folder", "x")).rejects.toThrow("from 1 to 6");
  await expect(operate(server, "plans", "--grade", "3", "--folder", "/none")).rejects.toThrow(
    "can't be read",
  );
});

test("the server's own plans are there from the start, until an operator publishes the grade", async () => {
  const server = await startTestServer({ startWork: [publishOwnPlans] });
  const phone = await openPhone(server);
  const own = (await phone.manifest()).packages;
  expect(own[0]).toMatchObject({ section: 1, version: 1 });

  await publish(server, { مهر: ["a"] });
  await publishOwnPlans(server);
  expect((await phone.manifest()).packages).toMatchObject([{ section: 1, version: 2, topicCount: 1 }]);
});

test("the server's own plans have no mistake and leave nothing to be wished for", () => {
  const plans = readOwnPlans();
  expect(plans.map(({ grade }) => grade).sort()).toEqual([1, 2, 3, 4, 5, 6]);
  expect(plans.flatMap(({ mistakes, warnings }) => [...mistakes, ...warnings])).toEqual([]);
  const occasions = plans.flatMap(({ topics }) => topics.map(({ calendarNote }) => calendarNote));
  const unknown = occasions.filter((name) => name && !calendarService.findDateForOccasion(name, "1405-1406"));
  expect(unknown).toEqual([]);
});

test("the server's own syllabus has every subject of a primary class in all months, in the order of its book", () => {
  for (const { grade, topics } of readOwnPlans()) {
    expect(new Set(topics.map(({ id }) => id)).size).toBe(topics.length);
    const taught = DEFAULT_SUBJECTS.filter(
      (subject) => subject.grade === grade && getRequiredSessions(grade, subject.name) > 0,
    );
    for (const { id, name } of taught) {
      const own = topics.filter(({ subjectId }) => subjectId === id);
      const months = [...new Set(own.map(({ section }) => section))];
      expect(months, `grade ${grade}, ${name}`).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
      const chapters = own.map(({ chapterNumber }) => chapterNumber);
      expect(chapters, `grade ${grade}, ${name}`).toEqual([...chapters].sort((a, b) => a - b));
    }
  }
});

test("a class that has had every lesson isn't behind the server's own syllabus", () => {
  const schoolYear = Array.from({ length: 210 }, (_, day) => addDays(parseDateLocal("2026-09-23"), day));
  const schoolDays = schoolYear.filter((day) => !calendarService.isSchoolDayOff(day));
  for (const { grade, topics } of readOwnPlans()) {
    for (const { id, name } of DEFAULT_SUBJECTS.filter((subject) => subject.grade === grade)) {
      const lessons = BUILT_IN_TIMETABLES.filter((row) => row.grade === grade && row.subjectName === name);
      const taught = schoolDays.filter((day) =>
        lessons.some(
          ({ dayOfWeek, weekParity }) =>
            dayOfWeek === getDayOfWeek(day) + 1 &&
            (!weekParity || weekParity === getCurrentWeekParity("2026-09-19", day)),
        ),
      );
      for (const month of [1, 2, 3, 4, 5, 6, 7]) {
        const planned = topics.filter(({ subjectId, section }) => subjectId === id && section <= month);
        const held = taught.filter((day) => (getSchoolMonth(jalaliOfDate(day).jm) ?? 0) <= month);
        expect(held.length, `grade ${grade}, ${name}, month ${month}`).toBeGreaterThanOrEqual(planned.length);
      }
    }
  }
});

test("the current section is the month in Tehran, and the months without lessons have none", async () => {
  const server = await startTestServer();
  const phone = await openPhone(server);
  const sectionAt = async (time: string) => {
    server.advance(Date.parse(time) - server.now());
    return (await phone.manifest()).currentSection;
  };
  expect(await sectionAt("2026-10-22T20:29:00Z")).toBe(1);
  expect(await sectionAt("2026-10-22T20:31:00Z")).toBe(2);
  expect(await sectionAt("2027-05-10T08:00:00Z")).toBe(8);
  expect(await sectionAt("2027-06-10T08:00:00Z")).toBeUndefined();
});

test("refuses strangers, grades that no school has and sections without plans", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  const refusal = async (...call: Parameters<Server["call"]>) => {
    const { status, answer } = await server.call(...call);
    return `${status} ${answer.error.code}`;
  };
  const body = { grade: 3, section: 1 };
  expect(await refusal("GET", "/content/manifest?grade=3")).toBe("401 unauthorized");
  expect(await refusal("POST", "/content/download-url", { body })).toBe("401 unauthorized");
  for (const grade of ["", "0", "13", "2.5", "x"])
    expect(await refusal("GET", `/content/manifest?grade=${grade}`, { token })).toBe("400 invalid_grade");
  expect(await refusal("POST", "/content/download-url", { token, body })).toBe("404 section_not_found");
  expect(await refusal("POST", "/content/download-url", { token, body: { ...body, grade: 13 } })).toBe(
    "400 invalid_grade",
  );
});
