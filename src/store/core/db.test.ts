import Dexie from "dexie";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { LocalDatabase } from "./db";
import { SYNC_ID_LOG_PREFIX } from "./schema";

const NAME = "dorvik-moallem-schema-test";

/** What devices hold: the tables that each version added or changed, before unsent rows had an index. */
const OLD_LAYOUTS: [version: number, tables: Record<string, string>][] = [
  [
    1,
    {
      teachers: "id",
      classrooms: "id,isActive,grade",
      students: "id,classroomId,lastName,isActive",
      subjects: "id,grade,sortOrder",
      weeklySchedules: "id,classroomId,dayOfWeek,lessonOrder",
      attendance: "id,classroomId,studentId,date,status,[classroomId+date]",
      teachingProgress: "id,classroomId,subjectId,curriculumId",
      lessonRecords: "id,classroomId,subjectId,date,[classroomId+date]",
      homework: "id,classroomId,subjectId,dueDate,dateAssigned",
      studentNotes: "id,studentId",
      officialCurriculum: "id,grade,subjectId",
      appSettings: "id",
    },
  ],
  [2, { dailyNotes: "id,classroomId,date,[classroomId+date]" }],
  [3, { lessonContent: "id,grade,subjectId,[grade+subjectId]" }],
  [5, { worksheets: "id,lessonContentId,[grade+subjectId+chapterNumber]" }],
  [
    10,
    {
      classroomQuestions: "id,studentId,[classroomId+subjectId+date]",
      exams: "id,classroomId",
      examResults: "id,examId,studentId",
    },
  ],
  [11, { parentMessages: "id,studentId,classroomId" }],
  [
    12,
    {
      lessonRecords: "id,classroomId,subjectId,date,[classroomId+date],*lessonContentIds",
      skippedTopics: "id,lessonContentId,[classroomId+subjectId]",
    },
  ],
  [13, { aiResults: "id,classroomId,studentId,type,monthKey,[studentId+type]" }],
  [14, { mergedSessions: "id,classroomId" }],
  [15, { assetCacheEntries: "id,&hash,status,type" }],
  [18, { contentPackages: "id,grade" }],
  [20, { parentMeetings: "id,classroomId,*studentIds" }],
];

function layoutOf(version: number): Record<string, string> {
  return Object.assign({}, ...OLD_LAYOUTS.filter(([since]) => since <= version).map(([, tables]) => tables));
}

/** Stores rows as an earlier version of the application left them. */
async function storeOldDatabase(version: number, rows: Record<string, object[]>): Promise<void> {
  const old = new Dexie(NAME);
  old.version(version).stores(layoutOf(version));
  for (const [table, ofTable] of Object.entries(rows)) await old.table(table).bulkAdd(ofTable);
  old.close();
}

let db: LocalDatabase;
beforeEach(async () => {
  // Dexie comments on every closed connection.
  for (const level of ["info", "warn", "trace"] as const) vi.spyOn(console, level).mockReturnValue();
  await Dexie.delete(NAME);
  db = new LocalDatabase(NAME);
});
afterEach(async () => {
  await db.delete();
  vi.restoreAllMocks();
});

test("a new database has the newest layout and nothing to mend", async () => {
  await db.open();
  const layout = db.tables.map(({ name, schema }) => [
    name,
    ["id", ...schema.indexes.map((index) => index.src)].join(","),
  ]);
  const expected = Object.entries(layoutOf(22)).map(([name, indexes]) => [
    name,
    SYNC_TABLES.some((table) => table === name) ? `${indexes},_dirty` : indexes,
  ]);
  expect(Object.fromEntries(layout)).toMatchObject(Object.fromEntries(expected));
  for (const name of SYNC_TABLES) expect(db.table(name).schema.idxByName).toHaveProperty("_dirty");
  expect(console.info).not.toHaveBeenCalled();
});

const AT = "2026-10-01T08:00:00.000Z";
const base = { createdAt: AT, updatedAt: AT, deletedAt: null, version: 1 };

test.each(Array.from({ length: 22 }, (_, index) => index + 1))(
  "a database of version %i opens with its rows mended",
  async (version) => {
    const tables = layoutOf(version);
    const rows = {
      appSettings: [{ ...base, id: "settings" }],
      teachers: [{ ...base, id: "k3", fullName: "مریم رضایی" }],
      attendance: [
        { ...base, id: "a", studentId: "s1", date: "2026-10-01", classroomId: "c1", status: "absent" },
        { ...base, id: "b", studentId: "s1", date: "2026-10-01", classroomId: "c1", status: "present" },
      ],
      lessonContent: [{ ...base, id: "t1", grade: 5, subjectId: "x" }],
      skippedTopics: [{ ...base, id: "sk", classroomId: "c1", lessonContentId: "t1" }],
    };
    const stored = Object.fromEntries(Object.entries(rows).filter(([table]) => table in tables));
    await storeOldDatabase(version, stored);

    expect(await db.appSettings.toArray()).toEqual([
      {
        ...base,
        id: "settings",
        ...(version < 16 && { progressAlertsEnabled: false }),
        ...(version < 17 && { contentSeedVersion: 0 }),
        ...(version < 21 && { examAlertsEnabled: true }),
        ...(version < 22 && { fontScale: 1 }),
      },
    ]);
    expect(await db.teachers.toArray()).toEqual([{ ...base, id: "teacher", fullName: "مریم رضایی" }]);
    expect(await db.attendance.toArray()).toMatchObject([
      { id: "a", deletedAt: null },
      { id: "b", deletedAt: AT },
    ]);
    const defaults = { source: "bundled", isPlanAvailable: true, section: 1 };
    expect(await db.lessonContent.toArray()).toEqual(
      (stored.lessonContent ?? []).map((row) => ({ ...row, ...(version < 18 && defaults) })),
    );
    expect(await db.skippedTopics.toArray()).toEqual(
      (stored.skippedTopics ?? []).map((row) => ({
        ...row,
        id: "sk_c1_t1",
        ...(version < 19 && { kind: "deferred" }),
      })),
    );
    await db.students.add({ ...base, id: "s1", _dirty: 1 } as never);
    expect(await db.students.where("_dirty").equals(1).count()).toBe(1);
    expect(await db.parentMeetings.where("studentIds").equals("s1").count()).toBe(0);
  },
);

test("an upgrade changes no value that is there", async () => {
  const settings = {
    id: "x",
    progressAlertsEnabled: null,
    contentSeedVersion: 0,
    examAlertsEnabled: false,
    fontScale: "",
  };
  const lesson = { id: "t1", source: "local", isPlanAvailable: false, section: 0 };
  const skips = [
    { id: "1", reason: "سال پیش قبلاً گفته شد" },
    { id: "2", reason: "قبلا" },
    { id: "3", kind: "dropped", reason: "قبلاً" },
  ];
  await storeOldDatabase(15, { appSettings: [settings], lessonContent: [lesson], skippedTopics: skips });
  expect(await db.appSettings.toArray()).toEqual([settings]);
  expect(await db.lessonContent.toArray()).toEqual([lesson]);
  expect((await db.skippedTopics.toArray()).map((row) => row.kind)).toEqual([
    "taught_already",
    "deferred",
    "dropped",
  ]);
});

test("the re-keying leaves one line in the console", async () => {
  await storeOldDatabase(22, {
    teachers: [
      { ...base, id: "a" },
      { ...base, id: "b" },
    ],
  });
  await db.open();
  const [prefix, json] = vi.mocked(console.info).mock.lastCall ?? [];
  expect(console.info).toHaveBeenCalledOnce();
  expect(prefix).toBe(SYNC_ID_LOG_PREFIX);
  const nothing = { rows: 0, moved: 0, merged: 0, displaced: 0, orphans: 0 };
  expect(json).toBe(
    JSON.stringify({
      teachers: { rows: 2, moved: 1, merged: 1, displaced: 0, orphans: 0 },
      weeklySchedules: nothing,
      dailyNotes: nothing,
      skippedTopics: nothing,
      aiResults: nothing,
      attendance: nothing,
      examResults: nothing,
    }),
  );
});

test("a failing upgrade leaves the old database as it was", async () => {
  await storeOldDatabase(15, { teachers: [{ ...base, id: "k3" }], appSettings: [{ id: "x" }] });
  vi.mocked(console.info).mockImplementation(() => {
    throw new Error("full disk");
  });
  await expect(db.teachers.toArray()).rejects.toThrow("full disk");

  const old = new Dexie(NAME);
  old.version(15).stores(layoutOf(15));
  expect(await old.table("teachers").toCollection().primaryKeys()).toEqual(["k3"]);
  expect(await old.table("appSettings").toArray()).toEqual([{ id: "x" }]);
  expect(old.backendDB().version).toBe(150);
  old.close();
});

const LOSSES: [string, (tab: LocalDatabase) => Promise<unknown>][] = [
  [
    "another tab upgrades it",
    () => {
      const newer = new Dexie(NAME);
      newer.version(db.verno + 1).stores({});
      return newer.open().then(() => newer.close());
    },
  ],
  ["another tab deletes it", () => new Dexie(NAME).delete()],
  ["the browser takes it away", async (tab) => tab.backendDB().dispatchEvent(new Event("close"))],
];

test.each(LOSSES)("when %s, an old tab stops for good and says so", async (_, lose) => {
  const onClosed = vi.fn();
  const silent = vi.fn();
  await db.open();
  db.onClosed(onClosed);
  db.onClosed(silent)();
  await lose(db);
  expect(onClosed).toHaveBeenCalledOnce();
  expect(silent).not.toHaveBeenCalled();
  await expect(db.students.count()).rejects.toThrow(Dexie.DatabaseClosedError);
  await expect(db.students.add({ id: "s1" } as never)).rejects.toThrow(Dexie.DatabaseClosedError);
});

test("an old page does not open the database of a newer version", async () => {
  const newer = new LocalDatabase(NAME);
  newer.version(db.verno + 1).stores({});
  await newer.open();
  newer.close();
  await expect(db.students.count()).rejects.toThrow(/newer version/);
  expect(db.isOpen()).toBe(false);
});
