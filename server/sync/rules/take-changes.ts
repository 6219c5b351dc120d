import type {
  PushLimits,
  RecordVerdict,
  SheetPatchHeader,
  SheetVerdict,
  SyncVerdict,
} from "@/store/core/wire";
import {
  isRecordEntity,
  isSheetEntity,
  type RecordTable,
  type SheetEntity,
  SYNC_ID_PATTERN,
} from "@/store/rules/sync-entities";
import { isNonEmptyText, isRecord } from "@/store/rules/untrusted";
import type { Account } from "./account";
import { judgeRecord } from "./judge-record";
import { judgeSheet, type SentEntry } from "./judge-sheet";

export const PUSH_LIMITS: PushLimits = { maxChanges: 500, maxBytes: 262_144, maxRecordBytes: 131_072 };

export interface Clocks {
  now: number;
  /** The server's clock minus the sender's. */
  clockSkewMs: number;
}

type Unchecked = Record<string, unknown>;

/**
 * Judges a batch in its order and puts what it stores into the account. A device never sends a refused change again,
 * so only what can never be stored is refused.
 */
export function takeChanges(account: Account, changes: readonly unknown[], clocks: Clocks): SyncVerdict[] {
  return changes.map((change) => {
    const { entity, id, ...rest } = isRecord(change) ? change : {};
    if (isSheetEntity(entity)) return takeSheet(account, entity, id, rest, clocks);
    if (isRecordEntity(entity)) return takeRecord(account, entity, id, rest, clocks);
    return { id: String(id), status: "rejected", code: "unknown_entity" };
  });
}

function takeRecord(
  account: Account,
  entity: RecordTable,
  id: unknown,
  { op, baseSeq, editedAt, payload }: Unchecked,
  clocks: Clocks,
): RecordVerdict {
  const refuse = (code: string): RecordVerdict => ({ id: String(id), status: "rejected", code });
  if (!isSyncId(id)) return refuse("invalid_id");
  const sent = { entity, id, baseSeq: readSeq(baseSeq), t: editTime(editedAt, clocks) };
  if (op === "delete") return judgeRecord(account, { ...sent, payload: null });
  if (op !== "upsert" || !isRecord(payload)) return refuse("invalid_payload");
  if (isTooLarge(payload)) return refuse("record_too_large");
  return judgeRecord(account, { ...sent, payload });
}

function takeSheet(
  account: Account,
  entity: SheetEntity,
  id: unknown,
  { op, baseSeq, payload, entries }: Unchecked,
  clocks: Clocks,
): SheetVerdict {
  const refuse = (code: string): SheetVerdict => ({ entity, status: "rejected", code });
  if (!isSyncId(id)) return refuse("invalid_id");
  if (op !== "patch" || !isHeader(entity, payload) || !isRecord(entries)) return refuse("invalid_payload");
  if (isTooLarge({ entity, id, op, baseSeq, payload, entries })) return refuse("record_too_large");

  const sent: SentEntry[] = [];
  for (const [studentId, entry] of Object.entries(entries)) {
    if (!isSyncId(studentId)) return refuse("invalid_id");
    if (!isRecord(entry)) return refuse("invalid_payload");
    const { editedAt, s, t, del, _untouched, ...fields } = entry;
    const time = isNonEmptyText(editedAt) ? { editedAt } : {};
    const untouched = _untouched === true && { _untouched: true as const };
    const content = del ? { del: 1 as const, ...time } : { ...fields, ...time, ...untouched };
    sent.push({ studentId, content, t: editTime(editedAt, clocks) });
  }
  return judgeSheet(account, { entity, id, baseSeq: readSeq(baseSeq), header: payload, entries: sent });
}

/** Without these no device could place the sheet. */
function isHeader(entity: SheetEntity, value: unknown): value is SheetPatchHeader {
  const keys = entity === "attendanceDay" ? ["classroomId", "date"] : ["examId", "classroomId"];
  return isRecord(value) && keys.every((key) => isNonEmptyText(value[key]));
}

function isTooLarge(value: unknown): boolean {
  const text = JSON.stringify(value);
  return (
    text.length > PUSH_LIMITS.maxRecordBytes / 3 &&
    new TextEncoder().encode(text).length > PUSH_LIMITS.maxRecordBytes
  );
}

const isSyncId = (id: unknown): id is string => typeof id === "string" && SYNC_ID_PATTERN.test(id);
const readSeq = (seq: unknown) => (typeof seq === "number" ? seq : 0);

/** Never in the future: a wrong clock must not win every time. */
function editTime(editedAt: unknown, { now, clockSkewMs }: Clocks): number {
  const time = typeof editedAt === "string" ? Date.parse(editedAt) : Number.NaN;
  if (Number.isNaN(time)) return now;
  // What the sender's clock hasn't reached yet was written by another device, whose clock may be right.
  const isOwnTime = time <= now - clockSkewMs;
  return Math.min(now, isOwnTime ? time + clockSkewMs : time);
}
