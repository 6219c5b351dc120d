const ATTEMPTS = 3;
/** What a further attempt needs at the least: a pause and an answer at once. */
const LEAST_ROOM_MS = 550;

interface RetryOptions {
  sleep?: (ms: number) => Promise<unknown>;
  /** For all attempts and pauses together; 0 for none. */
  deadlineMs?: number;
  shouldRetry?: () => Promise<boolean>;
  onRetry?: (attempt: number, error: unknown, delayMs: number) => void;
}

/** Runs the task up to three times. It is told how much time is left, 0 when there is no deadline. */
export async function withRetry<Result>(
  task: (budgetMs: number) => Promise<Result>,
  mayRetry: (error: unknown) => boolean,
  { sleep = pause, deadlineMs = 0, shouldRetry = async () => true, onRetry }: RetryOptions = {},
): Promise<Result> {
  const start = performance.now();
  const left = () => deadlineMs - (performance.now() - start);
  const hasRoom = (ms: number) => deadlineMs === 0 || left() >= ms;

  for (let attempt = 1; ; attempt++) {
    try {
      return await task(deadlineMs && Math.max(0, left()));
    } catch (error) {
      const isWorthIt = await shouldRetry();
      if (attempt === ATTEMPTS || !mayRetry(error) || !isWorthIt) throw error;
      const delay = delayAfter(attempt);
      if (!hasRoom(delay)) throw error;
      onRetry?.(attempt, error, delay);
      await sleep(delay);
      if (!hasRoom(LEAST_ROOM_MS)) throw error;
    }
  }
}

/** Spread at random, so that the devices of a whole school don't come back in the same instant. */
function delayAfter(attempt: number): number {
  const base = 500 * 2 ** (attempt - 1);
  return Math.round(base + 0.3 * base * (2 * Math.random() - 1));
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
