import { liveQuery } from "dexie";
import { currentTime } from "@/platform/clock";
import { onAppActive } from "@/platform/native";
import { onOnlineChange } from "@/platform/network";
import { onPageVisible, onWindowFocus } from "@/platform/visibility";
import { patchSyncStatus } from "@/shell/status/sync-status";
import type { LocalDatabase } from "@/store/core/db";
import { SYNC_TABLES, type SyncTable } from "@/store/rules/sync-entities";
import type { SyncTrigger } from "./scheduler";
import { countQueuedIn } from "./send/gather-unsent";

/** A window gets the focus after every dialog of the browser. */
const FOCUS_PAUSE_MS = 15_000;

/** Asks for a round whenever there is a new reason for one. Returns the removal. */
export function installAppTriggers(
  request: (trigger: SyncTrigger) => void,
  database: LocalDatabase,
): () => void {
  let lastFocus = Number.NEGATIVE_INFINITY;
  const time = () => currentTime().getTime();

  const removals = [
    onOnlineChange((online) => online && request("online")),
    onAppActive(() => request("foreground")),
    onPageVisible(() => {
      lastFocus = time();
      request("foreground");
    }),
    onWindowFocus(() => {
      if (time() - lastFocus < FOCUS_PAUSE_MS) return;
      lastFocus = time();
      request("foreground");
    }),
    watchQueued(database, () => request("write")),
  ];
  return () => {
    for (const remove of removals) remove();
  };
}

/**
 * Shows how much waits to be sent, and tells each time it is more. Each table has a query of its own: a tap of the
 * teacher has only one of them counted again.
 */
function watchQueued(database: LocalDatabase, onMore: () => void): () => void {
  const counts = new Map<SyncTable, number>();
  const subscriptions = SYNC_TABLES.map((table) =>
    liveQuery(() => countQueuedIn(database, table)).subscribe({
      next(queued) {
        const before = counts.get(table) ?? Number.POSITIVE_INFINITY;
        counts.set(table, queued);
        if (counts.size < SYNC_TABLES.length) return;
        patchSyncStatus({ queued: [...counts.values()].reduce((sum, count) => sum + count) });
        if (queued > before) onMore();
      },
      // The next round counts by itself.
      error() {},
    }),
  );
  return () => {
    for (const subscription of subscriptions) subscription.unsubscribe();
  };
}
