import { patchSyncStatus } from "@/shell/status/sync-status";
import { readSettingsRow } from "@/store/core/settings-row";
import { assertEpoch, EpochChanged } from "../epoch";
import { emptyPullStats, type PullStats } from "../pull-stats";
import type { StepFailure } from "../send/push-context";
import { emptyTouched, type PullTouched } from "../touched";
import { applyInSteps } from "./apply-pull-page";
import {
  askForPage,
  askServer,
  CURSOR_AHEAD_TWICE,
  isCursorAhead,
  MAX_PAGES,
  type PullContext,
} from "./ask-server";
import { backfillEntities } from "./entity-backfill";
import { beginRepairUpload, continueAsRepair } from "./repair";
import { bringBackRest } from "./returned-classrooms";

interface PulledAll {
  ok: true;
  serverTime?: string | undefined;
  /** Everything is fetched for a repair, and what the server lacks has to go up now. */
  repairUpload?: boolean;
}

type PullOutcome = { stats: PullStats; touched: PullTouched } & (
  | PulledAll
  | { ok: false; action: StepFailure }
);

/** Brings what other devices have changed, page by page. */
export async function pullAll(context: PullContext): Promise<PullOutcome> {
  const [stats, touched] = [emptyPullStats(), context.touched ?? emptyTouched()];
  try {
    const failure = await backfillEntities(context, stats, touched);
    const result = failure ?? (await pullPages(context, stats, touched));
    return typeof result === "object" && "ok" in result
      ? { ...result, stats, touched }
      : { ok: false, action: result, stats, touched };
  } catch (error) {
    if (error instanceof EpochChanged) return { ok: false, action: "epoch", stats, touched };
    throw error;
  }
}

async function pullPages(
  context: PullContext,
  stats: PullStats,
  touched: PullTouched,
): Promise<PulledAll | StepFailure> {
  const { db, transport, entities } = context;
  let { epoch } = context;
  const finish = async (serverTime: string | undefined): Promise<PulledAll> => {
    await bringBackRest(db, epoch);
    const repairUpload = await beginRepairUpload(db, epoch);
    return { ok: true, serverTime, repairUpload };
  };

  for (let pass = 0; pass < MAX_PAGES; pass++) {
    const row = await readSettingsRow(db);
    assertEpoch(row, epoch);
    const cursor = row?.syncCursor ?? 0;
    if (pass === 0 && cursor === 0) {
      const asked = await askServer(context, () => transport.status());
      if ("failure" in asked) return asked.failure;
      // One that has held something before was set back to a copy, and only a page tells so.
      if (asked.body.lastSeq === 0 && !row?.syncServerGen) {
        stats.skippedEmpty = 1;
        return finish(asked.body.serverTime);
      }
    }

    const asked = await askForPage({ ...context, epoch }, cursor, row?.syncServerGen);
    if ("failure" in asked) {
      if (!isCursorAhead(asked.failure)) return asked.failure;
      if (stats.cursorReset) return CURSOR_AHEAD_TWICE;
      stats.cursorReset++;
      // The server was set back to a copy, and nobody has told: it lacks what it was sent since.
      epoch = await continueAsRepair(db, epoch);
      continue;
    }
    const { nextCursor = cursor, lastSeq, hasMore, serverTime } = asked.body;
    stats.pages++;
    await applyInSteps(db, asked.body, { cursor, epoch }, stats, touched, () => ({
      kind: "normal",
      known: entities.app,
    }));
    if (lastSeq !== undefined) patchSyncStatus({ pull: { cursor: nextCursor, lastSeq } });
    if (!hasMore || nextCursor <= cursor) return finish(serverTime);
  }
  return { ok: true };
}
