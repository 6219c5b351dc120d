import { isTeacherOwned } from "@/content/model/topic-ownership";
import { DETERMINISTIC_ID_TABLES, isLive } from "@/store/core/ids";
import { LOCAL_ONLY_FIELDS, SYNC_STATE_FIELDS } from "@/store/core/stamped-writes";
import type { RecordChange, RecordPayload } from "@/store/core/wire";
import {
  RECORD_TABLES,
  type RecordTable,
  SYNC_ID_PATTERN,
  type SyncTable,
} from "@/store/rules/sync-entities";
import { editedAt } from "../edit-time";
import { withoutFields } from "../sheet-rows";
import { isTopicRow, type SyncedRow, seqOf, type TopicRow, versionOf } from "../synced-row";
import { ENVELOPE_BYTES, jsonBytes } from "./chunk-changes";
import type { PlanInput, PlanResult } from "./plan-input";
import { planSheets } from "./plan-sheets";

/** What others rest on comes first. A kind that isn't named here follows at the end. */
const ORDER = new Set<RecordTable>([
  "teachers",
  "classrooms",
  "students",
  "weeklySchedules",
  "lessonContent",
  "lessonRecords",
  "skippedTopics",
  ...RECORD_TABLES,
]);

/** Turns rows into the changes that tell the server of them. */
export function planChanges(input: PlanInput): PlanResult {
  const result: PlanResult = { changes: [], rejects: [], skips: [] };
  for (const table of ORDER) {
    for (const row of input.records[table] ?? []) planRecord(table, row, input, result);
  }
  for (const table of ["attendance", "examResults"] as const) {
    const rows = input.sheets[table];
    if (rows) planSheets(table, rows, input, result);
  }
  return result;
}

function planRecord(table: RecordTable, row: SyncedRow, input: PlanInput, result: PlanResult): void {
  const version = { id: row.id, version: versionOf(row) };
  const reject = (code: string) => result.rejects.push({ table, rows: [version], code });
  if (!SYNC_ID_PATTERN.test(row.id)) return void reject("invalid_id");
  if (!isLive(row) && seqOf(row) === undefined && !mayLiveOnServer(table, input)) {
    result.skips.push({ table, rows: [version], reason: "never_seen_delete" });
    return;
  }

  const change = changeOf(table, row, editedAt(row, input));
  const bytes = jsonBytes(change);
  const { maxBytes, maxRecordBytes } = input.limits;
  const isTooLarge =
    bytes + ENVELOPE_BYTES > maxBytes ||
    (bytes > maxRecordBytes && change.op === "upsert" && jsonBytes(change.payload) > maxRecordBytes);
  if (isTooLarge) return void reject("record_too_large");
  result.changes.push({ change, ref: { kind: "record", table, row: version }, bytes });
}

/** Whether the server may hold a row of which this device has no sequence. */
function mayLiveOnServer(table: RecordTable, { hasForgottenSeqs }: PlanInput): boolean {
  return (
    hasForgottenSeqs ||
    // A deleted classroom can be brought back for a while, on every device.
    table === "classrooms" ||
    hasNaturalId(table)
  );
}

/** Two devices give the same thing the same id in these tables, so any of them may have told the server of it. */
export function hasNaturalId(table: SyncTable): boolean {
  return DETERMINISTIC_ID_TABLES.some((name) => name === table);
}

function changeOf(table: RecordTable, row: SyncedRow, time: string): RecordChange {
  const { id } = row;
  const baseSeq = seqOf(row) ?? 0;
  if (!isLive(row)) return { entity: table, id, op: "delete", baseSeq, editedAt: time };
  const payload = isTopicRow(table, row) ? topicPayload(row) : payloadOf(table, row);
  return { entity: table, id, op: "upsert", baseSeq, editedAt: time, payload };
}

function payloadOf(table: RecordTable, row: SyncedRow): RecordPayload {
  const own = LOCAL_ONLY_FIELDS[table] ?? [];
  return withoutFields(row, ["id", "version", "deletedAt", ...SYNC_STATE_FIELDS, ...own]);
}

/** Every device gets the official topics with their package; only the teacher's order of them travels. */
function topicPayload(topic: TopicRow): RecordPayload {
  const order = Number.isFinite(topic.teacherPlanOrder) ? topic.teacherPlanOrder : undefined;
  const orders = order !== undefined && { teacherPlanOrder: order, planOrder: order };
  if (!isTeacherOwned(topic)) return { orderOnly: 1, ...orders };
  return { ...payloadOf("lessonContent", topic), teacherPlanOrder: null, ...orders };
}
