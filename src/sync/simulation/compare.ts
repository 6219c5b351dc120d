import { isTeacherOwned } from "@/content/model/topic-ownership";
import { isLive } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { stripSyncState } from "@/store/core/stamped-writes";
import { type SheetTable, SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import { isSheet, type StoredRow } from "../../../server/sync/rules/stored-rows";
import type { Backup } from "./backup";
import { EDITED_TABLES, type Row, textOf, thingOf } from "./teacher-hand";

/** What the teacher sees of each thing, by its name. */
export type Picture = Map<string, string>;

const isSheetTable = (table: SyncTable): table is SheetTable =>
  table === "attendance" || table === "examResults";

/** A device's records without what differs from one device to the next by design. */
export function pictureOf(records: Backup, topics: readonly LessonContent[]): Picture {
  const picture: Picture = new Map();
  for (const table of SYNC_TABLES) {
    if (table === "lessonContent") continue;
    for (const row of (records.get(table) ?? []).filter(isLive)) {
      const { id, version, isActive, createdAt, updatedAt, ...content } = stripSyncState(row);
      const name = isSheetTable(table) ? thingOf(table, row) : `${table} ${id}`;
      const times = isSheetTable(table) ? {} : { createdAt, updatedAt };
      const before = picture.get(name);
      picture.set(name, `${before ? `${before} and ` : ""}${inOrder({ ...content, ...times })}`);
    }
  }
  for (const topic of topics.filter(isLive)) {
    const { id, version, createdAt, updatedAt, planOrder, ...content } = stripSyncState(topic);
    const order = { teacherPlanOrder: topic.teacherPlanOrder };
    picture.set(
      `lessonContent ${id}`,
      inOrder(isTeacherOwned(topic) ? { ...content, ...order } : { ...order, topic: topic.topic }),
    );
  }
  return picture;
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
export function textsOf(records: Backup): Map<string, string> {
  const texts = new Map<string, string>();
  for (const table of EDITED_TABLES) {
    for (const row of (records.get(table) ?? []).filter(isLive)) {
      const text = textOf(table, row);
      if (text !== undefined) texts.set(thingOf(table, row), text);
    }
  }
  return texts;
}

/** The things that live on the server, topics aside: of those it holds only what the teacher has changed. */
export function thingsOnServer(rows: readonly StoredRow[]): Set<string> {
  return new Set(
    rows.flatMap((row) => {
      if (row.entity === "lessonContent") return [];
      if (!isSheet(row)) return row.deleted ? [] : [`${row.entity} ${row.id}`];
      const table = row.entity === "attendanceDay" ? "attendance" : "examResults";
      return Object.entries(row.entries)
        .filter(([, entry]) => !entry.del)
        .map(([studentId]) => thingOf(table, { ...row.header, studentId } as unknown as Row));
    }),
  );
}
