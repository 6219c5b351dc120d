/** The work's result, or the error once the time is over. The work itself goes on. */
export async function withinLimit<Result>(
  work: Promise<Result>,
  limitMs: number,
  error: () => Error = () => new Error("timeout"),
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(error()), limitMs);
  });
  try {
    return await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}
