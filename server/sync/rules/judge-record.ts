import type { RecordPayload, RecordVerdict } from "@/store/core/wire";
import type { RecordTable } from "@/store/rules/sync-entities";
import { type Account, replaces, rowKey, type Sent } from "./account";
import { judgeLesson, newLessonParts } from "./judge-lesson";
import { contentText } from "./same-content";
import { isSheet, type StoredRecord } from "./stored-rows";

interface SentRecord extends Sent {
  entity: RecordTable;
  id: string;
  /** Null for a deletion. */
  payload: RecordPayload | null;
}

export function judgeRecord(account: Account, sent: SentRecord): RecordVerdict {
  const { entity, id, payload, t } = sent;
  const key = rowKey(entity, id);
  const row = account.rows.get(key);
  const stored = row && !isSheet(row) ? row : undefined;
  if (entity === "lessonContent" && stored?.payload && payload)
    return judgeLesson(account, { ...stored, payload: stored.payload }, { ...sent, payload });

  if (stored) {
    const { seq, deleted, payload: ours } = stored;
    if (contentText(ours) === contentText(payload)) {
      if (t > stored.t) account.rows.set(key, { ...stored, t });
      return { id, status: "applied", seq };
    }
    if (!replaces(sent, { s: seq, t: stored.t }, account))
      return { id, status: "lost", seq, winner: { deleted, payload: ours, t: stored.t } };
  }

  const seq = ++account.seq;
  const next: StoredRecord = { entity, id, seq, t, deleted: payload === null, payload };
  if (entity === "lessonContent" && payload)
    next.parts = newLessonParts(payload, { s: seq, t }, stored && { s: stored.seq, t: stored.t });
  account.rows.set(key, next);
  return { id, status: "applied", seq };
}
