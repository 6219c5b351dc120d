import type { SheetEntry, SheetPatchHeader, SheetVerdict } from "@/store/core/wire";
import type { SheetEntity } from "@/store/rules/sync-entities";
import { type Account, hasSeen, replaces, rowKey } from "./account";
import { contentText } from "./same-content";
import { entryForDevices, isSheet, type StoredEntry, type StoredSheet } from "./stored-rows";

interface SentSheet {
  entity: SheetEntity;
  id: string;
  baseSeq: number;
  header: SheetPatchHeader;
  entries: SentEntry[];
}
export interface SentEntry {
  studentId: string;
  content: SheetEntry;
  /** When the teacher made it, by the server's clock. */
  t: number;
}

/** Every student's entry wins or loses by itself; those that one patch stores share a sequence with the sheet. */
export function judgeSheet(account: Account, sent: SentSheet): SheetVerdict {
  const { entity, id, baseSeq, header } = sent;
  const row = account.rows.get(rowKey(entity, id));
  const stored = row && isSheet(row) ? row : undefined;
  const entries = new Map(Object.entries(stored?.entries ?? {}));
  const winners = new Map<string, StoredEntry>();
  const seq = account.seq + 1;
  let isStored = false;
  for (const { studentId, content, t } of sent.entries) {
    const known = entries.get(studentId);
    const isDeletedAnew = known?.del && hasSeen({ baseSeq }, known, account);
    if (known && !isDeletedAnew && contentOf(known) === contentOf(content)) {
      const { _untouched, ...latest } = t > known.t ? { ...content, s: known.s, t } : known;
      // What one device has marked is no longer untouched.
      const isUntouched = known._untouched && content._untouched;
      entries.set(studentId, { ...latest, ...(isUntouched && { _untouched: true }) });
    } else if (!known || standsOver({ content, t, baseSeq }, known, account)) {
      entries.set(studentId, { ...content, s: seq, t });
      isStored = true;
    } else winners.set(studentId, entryForDevices(known));
  }

  if (isStored) account.seq = seq;
  const sheet: StoredSheet = {
    entity,
    id,
    seq: isStored ? seq : (stored?.seq ?? 0),
    header: isStored ? header : (stored?.header ?? header),
    entries: Object.fromEntries(entries),
  };
  if (stored || isStored) account.rows.set(rowKey(entity, id), sheet);
  return {
    entity,
    status: winners.size > 0 ? "partial" : "applied",
    seq: sheet.seq,
    ...(winners.size > 0 && { winners: Object.fromEntries(winners) }),
  };
}

/** Between devices that didn't know of each other a student who was only left present gives way to every other mark. */
function standsOver(
  { content, t, baseSeq }: Pick<SentEntry, "content" | "t"> & Pick<SentSheet, "baseSeq">,
  known: StoredEntry,
  account: Account,
): boolean {
  const isSure = hasSeen({ baseSeq }, known, account) || content.del || known.del;
  if (isSure || content._untouched === known._untouched) return replaces({ baseSeq, t }, known, account);
  return known._untouched === true;
}

function contentOf({ editedAt, s, t, _untouched, ...content }: SheetEntry): string {
  return contentText(content);
}
