import type { Table } from "dexie";
import type { LocalDatabase } from "@/store/core/db";
import type { LessonContent, SyncFields } from "@/store/core/records";
import type { SheetTable, SyncTable } from "@/store/rules/sync-entities";

/** A row of any synchronised table, written by any version of the application: only its id is sure. */
export interface SyncedRow extends SyncFields {
  readonly id: string;
  readonly version?: unknown;
  readonly updatedAt?: unknown;
  readonly deletedAt?: unknown;
  readonly [field: string]: unknown;
}

export type TopicRow = SyncedRow & LessonContent;

/** What comes from the topics' table is a topic. */
export function isTopicRow(table: SyncTable, row: SyncedRow | undefined): row is TopicRow {
  return table === "lessonContent" && row !== undefined;
}

export function syncedTable(database: LocalDatabase, name: SyncTable): Table<SyncedRow, string> {
  return database.table(name);
}

/** The server's sequence of the version that stands here, or was edited here. */
export function seqOf({ _seq }: Readonly<Record<string, unknown>>): number | undefined {
  return typeof _seq === "number" && Number.isInteger(_seq) && _seq >= 0 ? _seq : undefined;
}

export function versionOf({ version }: Readonly<Record<string, unknown>>): number {
  return typeof version === "number" ? version : 0;
}

/** The row as the server keeps it under this sequence: nothing of it waits to be sent. */
export function asSynced({ _dirty, _syncErr, ...row }: SyncedRow, seq: number): SyncedRow {
  return { ...row, _seq: seq };
}

/** All rows of the day or the exam to which a row belongs. */
export function readSheet(database: LocalDatabase, table: SheetTable, row: SyncedRow): Promise<SyncedRow[]> {
  const rows = syncedTable(database, table);
  const { classroomId, date, examId } = row;
  return table === "attendance"
    ? rows
        .where("[classroomId+date]")
        .equals([String(classroomId), String(date)])
        .toArray()
    : rows.where("examId").equals(String(examId)).toArray();
}
