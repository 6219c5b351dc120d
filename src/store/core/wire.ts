import type { RecordTable, SheetEntity } from "@/store/rules/sync-entities";
import type { SyncCounts } from "./sync-settings";

/* What devices and server tell each other about records. Only types, for both sides. */

type RecordEntity = RecordTable;

/** The fields of a row that travel. */
export type RecordPayload = Record<string, unknown>;

interface RecordUpsert {
  entity: RecordEntity;
  id: string;
  op: "upsert";
  /** The server's sequence of the version that the device has edited; 0 for none. */
  baseSeq: number;
  editedAt: string;
  payload: RecordPayload;
}

interface RecordDelete {
  entity: RecordEntity;
  id: string;
  op: "delete";
  baseSeq: number;
  editedAt: string;
}

export type SheetPatchHeader =
  { classroomId: string; date: string } | { examId: string; classroomId: string };

/** What one student has on a sheet. */
export interface SheetEntry {
  editedAt?: string;
  /** The student has nothing there any more. */
  del?: 1;
  /** Only to the server: the student was left present when the day was first recorded, so any other mark stands over it. */
  _untouched?: true;
  /** Only from the server: the entry's sequence. */
  s?: number;
  /** Only from the server: the accepted edit time in milliseconds. */
  t?: number;
  [field: string]: unknown;
}

export interface SheetPatch {
  entity: SheetEntity;
  id: string;
  op: "patch";
  baseSeq: number;
  payload: SheetPatchHeader;
  /** By student id. */
  entries: Record<string, SheetEntry>;
}

export type RecordChange = RecordUpsert | RecordDelete;
export type SyncChange = RecordChange | SheetPatch;

export interface SyncBatch {
  batchId: string;
  deviceTime: string;
  changes: SyncChange[];
}

export interface PushLimits {
  maxChanges: number;
  /** Of a request's body. */
  maxBytes: number;
  /** Of a record's payload and of a sheet's patch. */
  maxRecordBytes: number;
}

export interface RecordWinner {
  deleted: boolean;
  payload: RecordPayload | null;
  /** The accepted edit time in milliseconds. */
  t?: number;
}

export interface RecordVerdict {
  id: string;
  status: "applied" | "lost" | "rejected";
  /** Holds the row now: of this change, or of the winner. */
  seq?: number;
  winner?: RecordWinner;
  code?: string;
}

export interface SheetVerdict {
  entity: SheetEntity;
  status: "applied" | "partial" | "rejected";
  seq?: number;
  /** By the id of each student whose entry lost. */
  winners?: Record<string, SheetEntry>;
  code?: string;
}

export type SyncVerdict = RecordVerdict | SheetVerdict;

export interface SyncPushResponse {
  /** How many changes, from the first. */
  processed: number;
  results: SyncVerdict[];
  serverTime: string;
  clockSkewMs: number;
  gen: string;
  limits: Partial<PushLimits>;
}

export interface PulledRecord {
  seq: number;
  entity: RecordEntity;
  id: string;
  deleted: boolean;
  payload: RecordPayload | null;
  t?: number;
  /** The sequence with which a classroom came back after its deletion, whatever has changed in it since. */
  backSince?: number;
  /** The server can't read it any more. */
  corrupt?: boolean;
}

export interface PulledSheet {
  seq: number;
  entity: SheetEntity;
  id: string;
  header: SheetPatchHeader;
  entries: Record<string, SheetEntry>;
  /** The ids of those who were only left present. Not in their entries, of which devices store what they don't know. */
  untouched?: string[];
}

export interface SyncPullPage {
  changes: (PulledRecord | PulledSheet)[];
  nextCursor: number;
  hasMore: boolean;
  lastSeq: number;
  serverTime: string;
  gen: string;
  /** The names that were asked for. */
  entities?: string[];
}

export interface SyncServerStatus {
  hasServerData: boolean;
  counts: SyncCounts;
  /** 0 when the account has never stored anything. */
  lastSeq: number;
  withdrawn: boolean;
  serverTime: string;
}

export interface SyncRefusal {
  error: { code: string; message?: string; retryAfter?: number; scope?: string; limit?: number };
}
