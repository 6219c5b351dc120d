import type { RecordPayload, RecordVerdict } from "@/store/core/wire";
import type { RecordTable } from "@/store/rules/sync-entities";
import { type Account, hasSeen, replaces, rowKey, type Sent } from "./account";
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

  const isUnaware = stored && !hasSeen(sent, { s: stored.seq, t: stored.t }, account);
  const result = payload && isUnaware ? keepSchoolLink(payload, stored.payload) : payload;
  const seq = ++account.seq;
  // As with lessons: what came out takes a number of its own, so that the sender pulls it.
  const resultSeq = result === payload ? seq : ++account.seq;
  const next: StoredRecord = { entity, id, seq: resultSeq, t, deleted: payload === null, payload: result };
  if (entity === "lessonContent" && payload)
    next.parts = newLessonParts(payload, { s: seq, t }, stored && { s: stored.seq, t: stored.t });
  account.rows.set(key, next);
  return { id, status: "applied", seq };
}

/** Whoever didn't know yet that a school keeps the classroom or the student doesn't end that with a later edit. */
function keepSchoolLink(payload: RecordPayload, stored: RecordPayload | null): RecordPayload {
  const { schoolLink } = stored ?? {};
  return schoolLink === undefined || "schoolLink" in payload ? payload : { ...payload, schoolLink };
}
