import { readSettingsRow } from "@/store/core/settings-row";
import { assertEpoch, EpochChanged } from "../epoch";
import { applyPlan } from "./apply-local";
import { chunkChanges } from "./chunk-changes";
import { gatherUnsent } from "./gather-unsent";
import { planChanges } from "./plan-changes";
import {
  emptyStats,
  type PushContext,
  type PushOutcome,
  type PushStats,
  type StepFailure,
} from "./push-context";
import { sendBatch, sendChanges } from "./send-batch";

const MAX_BATCHES = 50;

/** Sends all that waits, or as much of it as one round may. */
export async function pushAll(context: PushContext): Promise<PushOutcome> {
  const stats = emptyStats();
  try {
    const action = await push(context, stats);
    return action ? { ok: false, stats, action } : { ok: true, stats };
  } catch (error) {
    if (error instanceof EpochChanged) return { ok: false, stats, action: "epoch" };
    throw error;
  }
}

async function push(context: PushContext, stats: PushStats): Promise<StepFailure | undefined> {
  const settings = await readSettingsRow(context.db);
  assertEpoch(settings, context.epoch);
  if (settings?.syncPendingBatch) {
    const outcome = await sendBatch(context, settings.syncPendingBatch, stats);
    if (outcome !== "ok" && outcome !== "shrink") return outcome;
  }

  while (stats.batches < MAX_BATCHES) {
    const plan = planChanges(await gatherUnsent(context));
    await applyPlan(context.db, plan, stats);
    if (plan.changes.length === 0) return undefined;
    for (const changes of chunkChanges(plan.changes, context.limits)) {
      if (stats.batches >= MAX_BATCHES) return undefined;
      const outcome = await sendChanges(context, changes, stats);
      if (outcome === "shrink") break;
      if (outcome !== "ok") return outcome;
    }
  }
  return undefined;
}
