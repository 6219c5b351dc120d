type LockOutcome<Result> = { locked: true; result: Result } | { locked: false };

/** Names held by this page where the browser has no locks. */
const heldHere = new Set<string>();

/**
 * Runs the task while holding the named lock, which excludes all tabs of the site. Somebody else holding it means
 * that the task doesn't run: nobody waits. Where the browser has no locks, only this page is guarded.
 */
export async function withLockIfFree<Result>(
  name: string,
  task: () => Promise<Result>,
): Promise<LockOutcome<Result>> {
  let asked = false;
  const run = async (lock: Lock | null): Promise<LockOutcome<Result>> => {
    asked = true;
    return lock ? { locked: true, result: await task() } : { locked: false };
  };
  try {
    return await navigator.locks.request(name, { ifAvailable: true }, run);
  } catch (error) {
    // A failure before `run` is the browser's: no locks on this address, or none allowed.
    if (asked) throw error;
    return withLockHere(name, task);
  }
}

/** Runs the task as soon as nobody else holds the named lock. Where the browser has no locks, it runs at once. */
export async function withLock<Result>(name: string, task: () => Promise<Result>): Promise<Result> {
  let asked = false;
  const run = async () => {
    asked = true;
    return { result: await task() };
  };
  try {
    return (await navigator.locks.request(name, run)).result;
  } catch (error) {
    if (asked) throw error;
    return task();
  }
}

async function withLockHere<Result>(name: string, task: () => Promise<Result>): Promise<LockOutcome<Result>> {
  if (heldHere.has(name)) return { locked: false };
  heldHere.add(name);
  try {
    return { locked: true, result: await task() };
  } finally {
    heldHere.delete(name);
  }
}
