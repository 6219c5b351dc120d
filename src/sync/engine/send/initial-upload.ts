import { patchSyncStatus } from "@/shell/status/sync-status";
import { readSettingsRow } from "@/store/core/settings-row";
import type { InitialUploadProgress } from "@/store/core/sync-settings";
import type { PushLimits } from "@/store/core/wire";
import { RECORD_TABLES, type SheetTable, type SyncTable } from "@/store/rules/sync-entities";
import { assertEpoch, EpochChanged, writeInEpoch } from "../epoch";
import type { SyncedRow } from "../synced-row";
import { sentRows } from "./apply-answer";
import { applyPlan } from "./apply-local";
import { chunkChanges, jsonBytes } from "./chunk-changes";
import { classroomsOfExams } from "./gather-unsent";
import {
  type CandidateRules,
  INITIAL_COMPLETE,
  INITIAL_START,
  isInitialCandidate,
  isWalkComplete,
  type WalkPosition,
  type WalkStep,
  walk,
} from "./initial-walk";
import { planChanges } from "./plan-changes";
import type { PlanInput, PlannedChange, SheetRows } from "./plan-input";
import { emptyStats, type PushContext, type PushStats, type StepFailure } from "./push-context";
import { sendBatch, sendChanges } from "./send-batch";

const MAX_BATCHES = 400;

type InitialUploadOutcome =
  { ok: true; complete: boolean; stats: PushStats } | { ok: false; stats: PushStats; action: StepFailure };

/** Sends all rows that the server has never seen, or as many as one round may. The next call goes on from there. */
export async function runInitialUpload(context: PushContext): Promise<InitialUploadOutcome> {
  const stats = emptyStats();
  try {
    return await upload(context, stats);
  } catch (error) {
    if (error instanceof EpochChanged) return { ok: false, stats, action: "epoch" };
    throw error;
  }
}

async function upload(context: PushContext, stats: PushStats): Promise<InitialUploadOutcome> {
  const { db, epoch } = context;
  const before = await readSettingsRow(db);
  assertEpoch(before, epoch);
  if (before?.syncPendingBatch) {
    const outcome = await sendBatch(context, before.syncPendingBatch, stats);
    if (outcome !== "ok" && outcome !== "shrink") return { ok: false, stats, action: outcome };
  }

  // The answer may have moved the progress.
  const settings = await readSettingsRow(db);
  const afterRestore = settings?.syncInitialAfterRestore === epoch;
  const restoredAt = afterRestore ? settings.syncRestoredAt : undefined;
  const rules = { afterRestore, afterReset: settings?.syncRepair?.why === "reset" };
  let progress = settings?.syncInitialProgress ?? (await startProgress(context, rules));
  publish(progress);

  while (!isWalkComplete(progress) && stats.batches < MAX_BATCHES) {
    const { units, end } = await collect(context, progress, rules);
    const plan = planChanges({ ...(await planInputOf(context, units)), ...(restoredAt && { restoredAt }) });
    await applyPlan(db, plan, stats);
    const { changes, position } = cutFirst(units, plan.changes, context.limits, progress, end);
    const sent = progress.sent + changes.flatMap(({ ref }) => sentRows(ref)).length;
    const next: InitialUploadProgress = { ...position, sent, total: progress.total };
    if (changes.length === 0) {
      await writeInEpoch(db, epoch, { syncInitialProgress: next });
      progress = next;
      continue;
    }
    const outcome = await sendChanges(context, changes, stats, next);
    if (outcome === "shrink") continue;
    if (outcome !== "ok") return { ok: false, stats, action: outcome };
    progress = (await readSettingsRow(db))?.syncInitialProgress ?? next;
    publish(progress);
  }
  return { ok: true, complete: isWalkComplete(progress), stats };
}

async function startProgress(
  { db, epoch }: PushContext,
  rules: CandidateRules,
): Promise<InitialUploadProgress> {
  let total = 0;
  for await (const { table, rows } of walk(db, INITIAL_START)) {
    total += rows.filter((row) => isInitialCandidate(table, row, rules)).length;
  }
  const progress = { ...INITIAL_START, sent: 0, total };
  await writeInEpoch(db, epoch, { syncInitialProgress: progress });
  return progress;
}

function publish(progress: InitialUploadProgress): void {
  const { sent, total } = progress;
  // Rows that stand twice on a sheet are sent together, though only one of them may have been counted.
  if (!isWalkComplete(progress)) patchSyncStatus({ initialUpload: { sent, total: Math.max(total, sent) } });
}

interface Unit extends WalkStep {
  candidates: SyncedRow[];
}

/** As much from a position on as may fit into one batch, and the position behind it. */
async function collect(
  { db, limits }: PushContext,
  from: WalkPosition,
  rules: CandidateRules,
): Promise<{ units: Unit[]; end: WalkPosition }> {
  const units: Unit[] = [];
  let bytes = 0;
  for await (const step of walk(db, from)) {
    const candidates = step.rows.filter((row) => isInitialCandidate(step.table, row, rules));
    if (candidates.length === 0) continue;
    units.push({ ...step, candidates });
    for (const row of candidates) bytes += jsonBytes(row);
    if (units.length >= limits.maxChanges || bytes >= limits.maxBytes) return { units, end: step.position };
  }
  return { units, end: INITIAL_COMPLETE };
}

async function planInputOf(
  { db, now, limits, epoch }: PushContext,
  units: readonly Unit[],
): Promise<PlanInput> {
  const rowsOf = (table: SyncTable, which: "candidates" | "rows") =>
    units.filter((unit) => unit.table === table).flatMap((unit) => unit[which]);
  const sheetOf = (table: SheetTable): SheetRows => ({
    dirty: rowsOf(table, "candidates"),
    siblings: rowsOf(table, "rows"),
  });
  return {
    records: Object.fromEntries(RECORD_TABLES.map((table) => [table, rowsOf(table, "candidates")])),
    sheets: { attendance: sheetOf("attendance"), examResults: sheetOf("examResults") },
    examClassroom: await classroomsOfExams(db, rowsOf("examResults", "candidates")),
    nowIso: new Date(now()).toISOString(),
    limits,
    hasForgottenSeqs: epoch > 1,
  };
}

/** The first batch of the changes in the order of the walk, and the position behind the units that it leaves nothing of. */
function cutFirst(
  units: readonly Unit[],
  planned: readonly PlannedChange[],
  limits: PushLimits,
  start: WalkPosition,
  end: WalkPosition,
): { changes: PlannedChange[]; position: WalkPosition } {
  const places = new Map(
    units.flatMap(({ table, rows }, place) => rows.map(({ id }) => [`${table} ${id}`, place])),
  );
  const placeOf = ({ ref }: PlannedChange) =>
    places.get(`${ref.table} ${sentRows(ref)[0]?.id}`) ?? units.length;
  const ordered = [...planned].sort((a, b) => placeOf(a) - placeOf(b));
  const [changes = []] = chunkChanges(ordered, limits);
  const rest = ordered[changes.length];
  if (!rest) return { changes, position: end };
  const { position = start } = units[placeOf(rest) - 1] ?? {};
  return { changes, position };
}
