import { liveQuery } from "dexie";
import { currentTime } from "@/platform/clock";
import { onAppActive } from "@/platform/native";
import { onOnlineChange } from "@/platform/network";
import { onPageVisible, onWindowFocus } from "@/platform/visibility";
import { patchSyncStatus } from "@/shell/status/sync-status";
import type { LocalDatabase } from "@/store/core/db";
import type { SyncTrigger } from "./scheduler";
import { countQueued } from "./send/gather-unsent";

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

/** Shows how much waits to be sent, and tells each time it is more. */
function watchQueued(database: LocalDatabase, onMore: () => void): () => void {
  let before = Number.POSITIVE_INFINITY;
  const subscription = liveQuery(() => countQueued(database)).subscribe({
    next(queued) {
      patchSyncStatus({ queued });
      if (queued > before) onMore();
      before = queued;
    },
    // The next round counts by itself.
    error() {},
  });
  return () => subscription.unsubscribe();
}
