/** With the answer that each will give. */
const running = new Map<Worker, Promise<unknown>>();
let isLeaving = false;

/**
 * Gives an order to a worker that lives only for its answer. Null where the browser can't start it or the worker can't
 * do it: the caller then does the work in the page.
 */
export async function runInWorker<Answer>(
  start: () => Worker,
  order: unknown,
  transfer: Transferable[] = [],
): Promise<Answer | null> {
  if (isLeaving) return new Promise(() => {});
  let worker: Worker | undefined;
  try {
    const started = start();
    worker = started;
    const answer = new Promise<Answer | null>((resolve, reject) => {
      started.onmessage = ({ data }) => resolve(data);
      started.onerror = reject;
      started.postMessage(order, transfer);
    });
    running.set(started, answer);
    return await answer;
  } catch {
    return null;
  } finally {
    if (worker) running.delete(worker);
    worker?.terminate();
  }
}

/** Resolves once no worker runs. */
export async function waitForWorkers(): Promise<void> {
  while (running.size > 0) await Promise.allSettled(running.values());
}

/** For a page that is being left for good: whoever waits for a worker gets no answer any more. */
export function endWorkers(): void {
  isLeaving = true;
  for (const worker of running.keys()) worker.terminate();
}
