import type { RecordTable, SheetTable } from "@/store/rules/sync-entities";

export interface RowVersion {
  id: string;
  version: number;
}

export interface RecordRef {
  kind: "record";
  table: RecordTable;
  row: RowVersion;
}

export interface SheetRef {
  kind: "sheet";
  table: SheetTable;
  /** By student id: all rows she has there, and the one whose content was sent. */
  students: Record<string, { rep: string; rows: RowVersion[] }>;
}

/** Which rows a sent change was made of, and as which versions: a row that has another one by now was edited meanwhile. */
export type ChangeRef = RecordRef | SheetRef;

export interface PendingSyncBatch {
  batchId: string;
  /** The whole body as JSON. It is sent again as it is, but for the time. */
  body: string;
  /** One for each change, in the same order. */
  refs: ChangeRef[];
  /** Where the cursor stood. What a withdrawal fetches meanwhile passes by these rows, and has to follow anew. */
  cursor?: number;
  /** Where the initial upload stands once the whole batch is answered. */
  initial?: InitialUploadProgress;
}

export interface InitialUploadProgress {
  tableIndex: number;
  /** The last id, exam or classroom and date done in that table; null at its start. */
  lastKey: string | string[] | null;
  sent: number;
  total: number;
}

/** A closed range of server sequence numbers. */
export type SeqRange = [from: number, to: number];

export interface SyncEchoTrack {
  epoch: number;
  ranges: SeqRange[];
  /** The server kept something else than this device has sent. */
  tainted: boolean;
}

export interface SyncCounts {
  classrooms: number;
  students: number;
}

export interface SyncAccountChoice {
  accountKey: string;
  local: SyncCounts;
  server: SyncCounts;
  at: string;
}

export interface PendingTeacherOrders {
  epoch: number;
  /** By lesson content id: the teacher's order, and the sequence it came with, 0 where no server knows it yet. */
  entries: Record<string, { o: number; s: number }>;
}

/** By id, what another device has just brought back: when it had been deleted, and the sequence of its return. */
export type ReturnedClassrooms = Record<string, { deletedAt: string; seq: number }>;

/**
 * State of the synchronisation that must survive a restart. All of it is absent on a new settings row,
 * and clearing a field removes its key.
 */
export interface SyncSettings {
  syncEngineEnabled?: boolean;
  /** The sequence up to which the server's changes are here. */
  syncCursor?: number;
  /** Rises with every reset of this state, so that steps under way notice it and write nothing. */
  syncEpoch?: number;
  syncAccountId?: string;
  /** Sent or about to be sent, and not answered. */
  syncPendingBatch?: PendingSyncBatch;
  /** Server clock minus device clock. */
  syncClockSkewMs?: number;
  syncLastSuccessAt?: string;
  syncLostCount?: number;
  syncNoticeAckVersion?: string;
  syncNoticeSentVersion?: string;
  syncNoticeRetryAt?: number;
  syncWithdrawn?: boolean;
  syncWithdrawnAt?: string;
  /** Null when only this device knows of the withdrawal. */
  syncPurgeAfter?: string | null;
  syncInitialUploadDone?: boolean;
  syncInitialProgress?: InitialUploadProgress;
  syncAccountChoice?: SyncAccountChoice;
  syncEchoTrack?: SyncEchoTrack;
  /** The epoch whose initial upload leaves out rows that were deleted before it. */
  syncInitialAfterRestore?: number;
  /** When a backup was restored that is not uploaded yet: its rows count as edited then. */
  syncRestoredAt?: string;
  syncPendingTeacherOrders?: PendingTeacherOrders;
  syncReturnedClassrooms?: ReturnedClassrooms;
  /** Which data the server holds; another text means that they were replaced. */
  syncServerGen?: string;
  syncRepair?: { phase: "pull" | "upload"; epoch: number; why: "upgrade" | "reset" };
  syncRepairVersion?: number;
  /** What the cursor covers. */
  knownSyncEntities?: string[];
  /** The cursor at which that list was right. */
  knownSyncEntitiesCursor?: number;
  syncEntityPull?: { entities: string[]; cursor: number; epoch: number };
}
