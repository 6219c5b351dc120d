import { isTeacherOwned } from "@/content/model/topic-ownership";
import type { LocalDatabase } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { stripSyncState } from "@/store/core/stamped-writes";
import { SHEET_TABLE, SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import { isSheet, type StoredRow } from "../../../server/sync/rules/stored-rows";
import { EDITED_TABLES, type Row, textOf, thingOf } from "./teacher-hand";

export type Records = Map<SyncTable, Row[]>;

/** What the teacher sees of each thing, by its name. */
export type Picture = Map<string, string>;

/** All that stands on a device and can be seen there: a result without its exam can't. */
export async function readRecords(database: LocalDatabase): Promise<Records> {
  const read = async (name: SyncTable) => {
    const rows = await database.table<Row, string>(name).toArray();
    return [name, rows.filter(isLive)] as const;
  };
  const records = new Map(await Promise.all(SYNC_TABLES.map(read)));
  const exams = new Set(records.get("exams")?.map(({ id }) => id));
  const results = records.get("examResults") ?? [];
  return records.set(
    "examResults",
    results.filter(({ examId }) => exams.has(String(examId))),
  );
}

/** Leaves out what differs from one device to the next by design. */
export function pictureOf(records: Records): Picture {
  const picture: Picture = new Map();
  for (const [table, rows] of records) {
    for (const row of rows) {
      const { id, version, isActive, createdAt, updatedAt, ...content } = stripSyncState(row);
      const isOnSheet = table === "attendance" || table === "examResults";
      const name = isOnSheet ? thingOf(table, row) : `${table} ${id}`;
      const shown = isOnSheet
        ? content
        : table === "lessonContent"
          ? contentOfTopic(content)
          : { ...content, createdAt, updatedAt };
      // Two rows for one thing are a fault, and look like one.
      picture.set(name, [picture.get(name), inOrder(shown)].join(""));
    }
  }
  return picture;
}

/** Of an official topic only the place is the teacher's. */
function contentOfTopic({ planOrder, ...topic }: Record<string, unknown>): object {
  const { topic: text, teacherPlanOrder } = topic;
  return isTeacherOwned(topic as unknown as LessonContent) ? topic : { text, teacherPlanOrder };
}

function inOrder(content: object): string {
  const known = Object.entries(content).filter(([, value]) => value !== undefined);
  return JSON.stringify(Object.fromEntries(known.sort(([a], [b]) => (a < b ? -1 : 1))));
}

export function differencesBetween(a: Picture, b: Picture): string[] {
  const names = new Set([...a.keys(), ...b.keys()]);
  return [...names]
    .filter((name) => a.get(name) !== b.get(name))
    .map((name) => `${name}: ${a.get(name) ?? "nothing"} here, ${b.get(name) ?? "nothing"} there`);
}

/** The texts by which the history knows the things. */
export function textsOf(records: Records): Map<string, string> {
  const texts = new Map<string, string>();
  for (const table of EDITED_TABLES) {
    for (const row of records.get(table) ?? []) {
      const text = textOf(table, row);
      if (text !== undefined) texts.set(thingOf(table, row), text);
    }
  }
  return texts;
}

/**
 * The things that live on the server and their texts, topics aside: of those it holds only what the teacher has changed.
 * Hidden are the results of a deleted exam, which may live again.
 */
export function thingsOnServer(
  rows: readonly StoredRow[],
  { withHidden = false } = {},
): Map<string, string | undefined> {
  const isStanding = (entity: string, id: unknown) =>
    rows.some((row) => !isSheet(row) && row.entity === entity && row.id === id && !row.deleted);
  const things = new Map<string, string | undefined>();
  const note = (table: SyncTable, row: object) =>
    things.set(thingOf(table, row as Row), textOf(table, row as Row));
  for (const row of rows) {
    if (!isSheet(row)) {
      if (row.entity !== "lessonContent" && !row.deleted) note(row.entity, { ...row.payload, id: row.id });
    } else if (withHidden || !("examId" in row.header) || isStanding("exams", row.header.examId)) {
      for (const [studentId, entry] of Object.entries(row.entries))
        if (!entry.del) note(SHEET_TABLE[row.entity], { ...row.header, ...entry, studentId });
    }
  }
  return things;
}
