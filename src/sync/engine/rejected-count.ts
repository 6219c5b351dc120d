import { useSyncExternalStore } from "react";
import { subscribeRoundSettled } from "@/shell/status/sync-status";
import { db, type LocalDatabase } from "@/store/core/db";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { visitInPieces } from "./rows-in-pieces";
import type { SyncedRow } from "./synced-row";

/** The rows that the server has refused for good. They stay on this device. */
export async function countRejected(database: LocalDatabase): Promise<number> {
  let count = 0;
  for (const name of SYNC_TABLES) {
    const add = (rows: SyncedRow[]) => {
      count += rows.filter((row) => row._syncErr !== undefined).length;
    };
    await visitInPieces(database, name, add, "r");
  }
  return count;
}

interface RejectedCountOptions {
  count: () => Promise<number>;
  /** Tells of each time to count anew. Returns the removal. */
  subscribeRoundSettled: (listener: () => void) => () => void;
}

/** Counts only while somebody looks. Its snapshot is undefined until the first count. */
export function createRejectedCountStore({ count, subscribeRoundSettled }: RejectedCountOptions) {
  const listeners = new Set<() => void>();
  let snapshot: number | undefined;
  let running: Promise<void> | undefined;
  let isAskedAgain = false;
  let unsubscribe = () => {};

  async function countUntilNobodyAsks(): Promise<void> {
    do {
      isAskedAgain = false;
      const counted = await count().catch(() => snapshot);
      if (counted === snapshot) continue;
      snapshot = counted;
      for (const listener of [...listeners]) listener();
    } while (isAskedAgain && listeners.size > 0);
  }

  function refresh(): Promise<void> {
    if (running) isAskedAgain = true;
    running ??= countUntilNobodyAsks().finally(() => {
      running = undefined;
    });
    return running;
  }

  return {
    getSnapshot: () => snapshot,
    getServerSnapshot: () => undefined,
    refresh,
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      if (listeners.size === 1) {
        unsubscribe = subscribeRoundSettled(() => void refresh());
        void refresh();
      }
      return () => {
        if (listeners.delete(listener) && listeners.size === 0) unsubscribe();
      };
    },
  };
}

const rejectedCount = createRejectedCountStore({ count: () => countRejected(db), subscribeRoundSettled });

export function useRejectedCount(): number | undefined {
  return useSyncExternalStore(
    rejectedCount.subscribe,
    rejectedCount.getSnapshot,
    rejectedCount.getServerSnapshot,
  );
}
