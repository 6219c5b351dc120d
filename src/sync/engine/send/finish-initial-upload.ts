import { patchSyncStatus } from "@/shell/status/sync-status";
import type { LocalDatabase } from "@/store/core/db";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { assertEpoch, EpochChanged } from "../epoch";
import { echoCursor } from "../seq-ranges";
import { classifyResponse } from "./classify-response";
import { isWalkComplete } from "./initial-walk";
import type { StepFailure } from "./push-context";
import { SyncNetworkError, type SyncTransport } from "./transport";

type FinishOutcome = { ok: true } | { ok: false; action: StepFailure };

/** Tells the server that all is there, and lets the pull begin. */
export async function finishInitialUpload(
  database: LocalDatabase,
  transport: SyncTransport,
  epoch: number,
  now: () => number,
): Promise<FinishOutcome> {
  try {
    const settings = await readSettingsRow(database);
    assertEpoch(settings, epoch);
    if (!settings?.syncInitialProgress || !isWalkComplete(settings.syncInitialProgress)) {
      const detail = { http: 0, code: "initial_incomplete" };
      return { ok: false, action: { kind: "stop", reason: "client_error", retryAfterMs: null, detail } };
    }
    const { status, json, headers } = await transport.initialDone();
    const action = classifyResponse(status, json, headers.retryAfter, now());
    if (action.kind !== "ok") return { ok: false, action };
    await recordInitialUpload(database, epoch, json?.lastSeq);
  } catch (error) {
    if (error instanceof SyncNetworkError) return { ok: false, action: "network" };
    if (error instanceof EpochChanged) return { ok: false, action: "epoch" };
    throw error;
  }
  patchSyncStatus({ initialUpload: null });
  return { ok: true };
}

function recordInitialUpload(
  database: LocalDatabase,
  epoch: number,
  lastSeq: number | undefined,
): Promise<void> {
  return database.transaction("rw", database.appSettings, async () => {
    const settings = await readSettingsRow(database);
    assertEpoch(settings, epoch);
    const cursor = settings?.syncCursor ? null : echoCursor(settings?.syncEchoTrack, epoch, lastSeq);
    await writeSyncSettings(database, {
      syncInitialUploadDone: true,
      syncEchoTrack: undefined,
      syncInitialAfterRestore: undefined,
      syncRestoredAt: undefined,
      syncRepair: undefined,
      ...(cursor !== null && { syncCursor: cursor }),
      ...(cursor !== null && settings?.knownSyncEntitiesCursor === 0 && { knownSyncEntitiesCursor: cursor }),
    });
  });
}
