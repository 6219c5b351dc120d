/** The files that download in this page, by their hash. */
const downloadingHashes = new Map<string, Promise<void>>();

export const isDownloading = (hash: string): boolean => downloadingHashes.has(hash);

/**
 * Runs the task once no other download of this file runs. With a limit it stops waiting after that time: a file that
 * is written whole takes no harm from a second download, and one that hangs blocks nobody.
 */
export async function inTurn<Result>(
  hash: string,
  task: () => Promise<Result>,
  patienceMs?: number,
): Promise<Result> {
  let isPatient = true;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<void>((resolve) => {
    if (patienceMs === undefined) return;
    timer = setTimeout(() => {
      isPatient = false;
      resolve();
    }, patienceMs);
  });
  // Nothing may wait between the last look and the own entry: of two callers both would start.
  while (isPatient && downloadingHashes.has(hash)) {
    await Promise.race([downloadingHashes.get(hash), limit]);
  }
  clearTimeout(timer);

  const work = task();
  const end = work.then(
    () => undefined,
    () => undefined,
  );
  downloadingHashes.set(hash, end);
  try {
    return await work;
  } finally {
    if (downloadingHashes.get(hash) === end) downloadingHashes.delete(hash);
  }
}
