import type Dexie from "dexie";
import type { Transaction } from "dexie";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { applySyncIdPlans } from "./id-plans";

export const CONTENT_SEED_VERSION = 4;
export const TEACHER_ORDER_MIGRATION_FLAG = "teacherPlanOrderMigratedAt";
export const PLAN_ORDER_SCALE_MIGRATION_FLAG = "planOrderScaleMigratedAt";
export const SYNC_ID_LOG_PREFIX = "[dorvik:sync-ids-v23]";

/** A fresh database has nothing to migrate: its settings row carries both marks from the start. */
export function freshInstallMigrationFlags(time: string) {
  return { [TEACHER_ORDER_MIGRATION_FLAG]: time, [PLAN_ORDER_SCALE_MIGRATION_FLAG]: time };
}

type Layout = Record<string, string>;
type StoredRow = Record<string, unknown>;

/** Fields that the rows of a table get where they lack them. */
interface Fill {
  table: string;
  defaults: (row: StoredRow) => StoredRow;
}

interface SchemaVersion {
  version: number;
  /** Tables that are new or have other indexes than before. */
  tables?: Layout;
  fill?: Fill;
  upgrade?: (transaction: Transaction) => PromiseLike<unknown>;
}

/** Each version is what some device may still hold: they are only ever added to. */
const VERSIONS: readonly SchemaVersion[] = [
  {
    version: 1,
    tables: {
      teachers: "id",
      classrooms: "id, isActive, grade",
      students: "id, classroomId, lastName, isActive",
      subjects: "id, grade, sortOrder",
      weeklySchedules: "id, classroomId, dayOfWeek, lessonOrder",
      attendance: "id, classroomId, studentId, date, status, [classroomId+date]",
      teachingProgress: "id, classroomId, subjectId, curriculumId",
      lessonRecords: "id, classroomId, subjectId, date, [classroomId+date]",
      homework: "id, classroomId, subjectId, dueDate, dateAssigned",
      studentNotes: "id, studentId",
      officialCurriculum: "id, grade, subjectId",
      appSettings: "id",
    },
  },
  { version: 2, tables: { dailyNotes: "id, classroomId, date, [classroomId+date]" } },
  { version: 3, tables: { lessonContent: "id, grade, subjectId, [grade+subjectId]" } },
  { version: 5, tables: { worksheets: "id, lessonContentId, [grade+subjectId+chapterNumber]" } },
  {
    version: 10,
    tables: {
      classroomQuestions: "id, studentId, [classroomId+subjectId+date]",
      exams: "id, classroomId",
      examResults: "id, examId, studentId",
    },
  },
  { version: 11, tables: { parentMessages: "id, studentId, classroomId" } },
  {
    version: 12,
    tables: {
      lessonRecords: "id, classroomId, subjectId, date, [classroomId+date], *lessonContentIds",
      skippedTopics: "id, lessonContentId, [classroomId+subjectId]",
    },
  },
  {
    version: 13,
    tables: { aiResults: "id, classroomId, studentId, type, monthKey, [studentId+type]" },
  },
  { version: 14, tables: { mergedSessions: "id, classroomId" } },
  { version: 15, tables: { assetCacheEntries: "id, &hash, status, type" } },
  { version: 16, fill: { table: "appSettings", defaults: () => ({ progressAlertsEnabled: false }) } },
  { version: 17, fill: { table: "appSettings", defaults: () => ({ contentSeedVersion: 0 }) } },
  {
    version: 18,
    tables: { contentPackages: "id, grade" },
    fill: {
      table: "lessonContent",
      defaults: () => ({ source: "bundled", isPlanAvailable: true, section: 1 }),
    },
  },
  {
    version: 19,
    fill: {
      table: "skippedTopics",
      defaults: ({ reason }) => ({
        kind: String(reason ?? "").includes("قبلاً") ? "taught_already" : "deferred",
      }),
    },
  },
  { version: 20, tables: { parentMeetings: "id, classroomId, *studentIds" } },
  { version: 21, fill: { table: "appSettings", defaults: () => ({ examAlertsEnabled: true }) } },
  { version: 22, fill: { table: "appSettings", defaults: () => ({ fontScale: 1 }) } },
  { version: 23, upgrade: rekeySyncedRows },
];

/**
 * Dexie reads all declared layouts again for each new one, so a version without a step is declared with the next that
 * has one, or as the last.
 */
export function defineSchema(db: Dexie): void {
  const layout: Layout = {};
  for (const { version, tables, fill, upgrade = fill && filling(fill) } of VERSIONS) {
    Object.assign(layout, tables);
    const withUnsent = version === 23 ? layout : version > 23 ? tables : undefined;
    if (withUnsent) for (const name of SYNC_TABLES) if (name in withUnsent) layout[name] += ", _dirty";
    const isLast = version === VERSIONS.at(-1)?.version;
    if (upgrade || isLast)
      db.version(version)
        .stores({ ...layout })
        .upgrade(upgrade ?? (() => undefined));
  }
}

function filling({ table, defaults }: Fill) {
  return (transaction: Transaction) =>
    transaction
      .table<StoredRow>(table)
      .toCollection()
      .modify((row) => fillUnset(row, defaults(row)));
}

/** Sets only what is absent: null, 0 and an empty text are values. */
function fillUnset(row: StoredRow, fields: StoredRow): void {
  for (const [field, value] of Object.entries(fields)) if (row[field] === undefined) row[field] = value;
}

/** For a row that an older version has written into a file: gives it what the upgrades since gave to stored ones. */
export function fillFromUpgrades(table: string, row: StoredRow): void {
  for (const { fill } of VERSIONS) if (fill?.table === table) fillUnset(row, fill.defaults(row));
}

async function rekeySyncedRows(transaction: Transaction): Promise<void> {
  const statistics = await applySyncIdPlans((name) => transaction.table(name));
  console.info(SYNC_ID_LOG_PREFIX, JSON.stringify(statistics));
}
