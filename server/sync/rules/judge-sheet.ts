import type { SheetEntry, SheetPatchHeader, SheetVerdict } from "@/store/core/wire";
import type { SheetEntity } from "@/store/rules/sync-entities";
import { type Account, replaces, rowKey } from "./account";
import { contentText } from "./same-content";
import { isSheet, type StoredEntry, type StoredSheet } from "./stored-rows";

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
    if (known && contentOf(known) === contentOf(content)) {
      if (t > known.t) entries.set(studentId, { ...content, s: known.s, t });
    } else if (!known || replaces({ baseSeq, t }, known, account)) {
      entries.set(studentId, { ...content, s: seq, t });
      isStored = true;
    } else winners.set(studentId, known);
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

function contentOf({ editedAt, s, t, ...content }: SheetEntry): string {
  return contentText(content);
}
