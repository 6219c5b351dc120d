import type { RecordPayload, RecordVerdict } from "@/store/core/wire";
import type { RecordTable } from "@/store/rules/sync-entities";
import { isRecord } from "@/store/rules/untrusted";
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
  const { entity, id, payload, t, baseSeq } = sent;
  const key = rowKey(entity, id);
  const row = account.rows.get(key);
  const stored = row && !isSheet(row) ? row : undefined;
  if (entity === "lessonContent" && stored?.payload && payload)
    return judgeLesson(account, { ...stored, payload: stored.payload }, { ...sent, payload });

  if (stored) {
    const { seq, deleted, payload: ours } = stored;
    // Whoever deletes what she had seen deleted had it back meanwhile. The others must hear that it has gone again.
    const isDeletedAnew = deleted && hasSeen(sent, { s: seq, t: stored.t }, account);
    if (!isDeletedAnew && contentText(ours) === contentText(payload)) {
      if (t > stored.t) account.rows.set(key, { ...stored, t });
      return { id, status: "applied", seq };
    }
    // All that belonged to a classroom went with it: an edit of an earlier version would bring it back empty, however late.
    // Whoever names no version may have brought it back herself.
    const isDeletedApart = entity === "classrooms" && (deleted || !payload) && baseSeq > 0 && baseSeq < seq;
    if (isDeletedApart ? deleted : !replaces(sent, { s: seq, t: stored.t }, account)) {
      const winner = withLaterSchool(ours, payload);
      const winnerSeq = winner === ours ? seq : ++account.seq;
      if (winner !== ours) account.rows.set(key, { ...stored, seq: winnerSeq, payload: winner });
      return { id, status: "lost", seq: winnerSeq, winner: { deleted, payload: winner, t: stored.t } };
    }
  }

  const isUnaware = stored && !hasSeen(sent, { s: stored.seq, t: stored.t }, account);
  const result = isUnaware ? withLaterSchool(payload, stored.payload) : payload;
  const seq = ++account.seq;
  // As with lessons: what came out takes a number of its own, so that the sender pulls it.
  const resultSeq = result === payload ? seq : ++account.seq;
  const next: StoredRecord = { entity, id, seq: resultSeq, t, deleted: payload === null, payload: result };
  const backSince = stored?.deleted ? seq : stored?.backSince;
  if (entity === "classrooms" && payload && backSince) next.backSince = backSince;
  if (entity === "lessonContent" && payload)
    next.parts = newLessonParts(payload, { s: seq, t }, stored && { s: stored.seq, t: stored.t });
  account.rows.set(key, next);
  return { id, status: "applied", seq };
}

/**
 * Of two edits that didn't know of each other either may be the one that has joined the classroom or the student to a
 * school. That stands whichever wins: nobody would join them again.
 */
function withLaterSchool(winner: RecordPayload | null, loser: RecordPayload | null): RecordPayload | null {
  if (!winner || !loser || joinedAt(winner) >= joinedAt(loser)) return winner;
  return { ...winner, schoolLink: loser.schoolLink };
}

/** As a text to compare, "" for never. Only a classroom's link tells its time. */
function joinedAt({ schoolLink }: RecordPayload): string {
  return isRecord(schoolLink) ? `at ${schoolLink.linkedAt ?? ""}` : "";
}
