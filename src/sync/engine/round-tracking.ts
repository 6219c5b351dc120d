let pauses = 0;
const runningRounds = new Map<string, Promise<unknown>>();

/**
 * For work that replaces the local data as a whole: it begins when no round runs, and no round begins before it has ended.
 * A round that called this would wait for itself.
 */
export async function withSyncPaused<Result>(task: () => Promise<Result>): Promise<Result> {
  pauses++;
  try {
    await Promise.allSettled(runningRounds.values());
    return await task();
  } finally {
    pauses--;
  }
}

export function isSyncPaused(): boolean {
  return pauses > 0;
}

/** Notes the round that runs on a database, or that none does any more. */
export function trackRound(databaseName: string, round?: Promise<unknown>): void {
  if (round) runningRounds.set(databaseName, round);
  else runningRounds.delete(databaseName);
}

export function isRoundRunning(databaseName: string): boolean {
  return runningRounds.has(databaseName);
}

export async function waitForRound(databaseName: string): Promise<void> {
  await Promise.allSettled([runningRounds.get(databaseName)]);
}
