import type { ChangeRef, RowVersion } from "@/store/core/sync-settings";
import type { PushLimits, SyncChange } from "@/store/core/wire";
import type { RecordTable, SheetTable } from "@/store/rules/sync-entities";
import type { SyncedRow } from "../synced-row";

export interface SheetRows {
  /** What to send. */
  dirty: readonly SyncedRow[];
  /** All rows of the same days or exams, deleted ones and those to send included. */
  siblings: readonly SyncedRow[];
}

export interface PlanInput {
  records: Partial<Record<RecordTable, readonly SyncedRow[]>>;
  sheets: Partial<Record<SheetTable, SheetRows>>;
  /** The classroom of each exam whose results are given. */
  examClassroom: ReadonlyMap<string, string>;
  nowIso: string;
  limits: PushLimits;
  /**
   * True once a reset has taken the sequences away from rows that the server may know:
   * from then on a deleted row without one may well live there, and its deletion has to travel.
   */
  hasForgottenSeqs: boolean;
  /** Set for the upload of a restored backup, whose rows count as edited then at the earliest. */
  restoredAt?: string;
}

export interface PlannedChange {
  change: SyncChange;
  ref: ChangeRef;
  bytes: number;
}

export interface PlanResult {
  changes: PlannedChange[];
  /** Rows that can never be sent as they are. */
  rejects: { table: RecordTable | SheetTable; rows: RowVersion[]; code: string }[];
  /** Rows that need not be sent. */
  skips: { table: RecordTable | SheetTable; rows: RowVersion[]; reason: "never_seen_delete" }[];
}
