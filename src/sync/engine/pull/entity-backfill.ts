import { readSettingsRow } from "@/store/core/settings-row";
import { writeInEpoch } from "../epoch";
import type { PullStats } from "../pull-stats";
import type { StepFailure } from "../send/push-context";
import { syncLog } from "../send/sync-log";
import type { PullTouched } from "../touched";
import { applyInSteps } from "./apply-pull-page";
import { askForPage, CURSOR_AHEAD_TWICE, isCursorAhead, MAX_PAGES, type PullContext } from "./ask-server";
import { areSameEntities, sortedNames } from "./known-entities";

const HOLD_MS = 21_600_000;

/** Until when a database's backfill waits, because the server can't serve it. */
const heldUntil = new Map<string, number>();

/**
 * Fetches kinds of records that an earlier version had passed by. Gives a failure that ends the whole pull;
 * a server that doesn't serve them only delays them.
 */
export async function backfillEntities(
  context: PullContext,
  stats: PullStats,
  touched: PullTouched,
): Promise<StepFailure | undefined> {
  const { db, now, epoch, entities } = context;
  const row = await readSettingsRow(db);
  if (!row || (row.syncEpoch ?? 0) !== epoch) return undefined;
  const known = row.knownSyncEntities ?? entities.baseline;
  const missing = sortedNames(entities.app.filter((name) => !known.includes(name)));
  if (missing.length === 0) {
    if (row.syncEntityPull) await writeInEpoch(db, epoch, { syncEntityPull: undefined });
    return undefined;
  }
  if (now() < (heldUntil.get(db.name) ?? 0)) return undefined;

  let cursor = row.syncEntityPull?.cursor ?? 0;
  const startOver = () => {
    cursor = 0;
    return writeInEpoch(db, epoch, { syncEntityPull: { entities: missing, cursor, epoch } });
  };
  const isResumable =
    row.syncEntityPull?.epoch === epoch && areSameEntities(row.syncEntityPull.entities, missing);
  if (!isResumable) await startOver();

  const hold = (code: string) => {
    heldUntil.set(db.name, now() + HOLD_MS);
    syncLog("entities", { held: 1, entities: missing.length }, { code });
    return undefined;
  };
  const before = { pages: stats.pages, applied: stats.applied };
  let wasReset = false;
  for (let pass = 0; pass < MAX_PAGES; pass++) {
    const asked = await askForPage(context, cursor, row.syncServerGen, missing);
    if ("failure" in asked) {
      const { failure } = asked;
      if (isCursorAhead(failure)) {
        if (wasReset) return CURSOR_AHEAD_TWICE;
        wasReset = true;
        await startOver();
        continue;
      }
      return isUnknownEntity(failure) ? hold("unknown_entity") : failure;
    }
    const page = asked.body;
    if (!areSameEntities(page.entities, missing)) return hold("no_echo");
    const { nextCursor = cursor, hasMore } = page;
    if (hasMore && nextCursor <= cursor) return hold("no_progress");

    stats.pages++;
    stats.entityPages = (stats.entityPages ?? 0) + 1;
    const modeOf = (isLast: boolean) =>
      ({ kind: "entities", known: missing, isFinal: isLast && !hasMore }) as const;
    await applyInSteps(db, page, { cursor, epoch }, stats, touched, modeOf);
    cursor = nextCursor;
    if (hasMore) continue;
    syncLog("entities", {
      done: 1,
      entities: missing.length,
      pages: stats.pages - before.pages,
      applied: stats.applied - before.applied,
    });
    break;
  }
  return undefined;
}

function isUnknownEntity(failure: StepFailure): boolean {
  return (
    typeof failure !== "string" &&
    failure.kind === "stop" &&
    failure.detail.http === 400 &&
    failure.detail.code === "unknown_entity"
  );
}
