/** For calls that a teacher waits for, or that may as well be made at the next start. */
export const SHORT_TIMEOUT = 15_000;

/** The server has answered, and refused. */
export class BackendError extends Error {
  override readonly name = "BackendError";

  constructor(
    readonly code: string,
    message: string,
    readonly status: number,
    /** All that the server's `error` held. */
    readonly details: Readonly<Record<string, unknown>>,
  ) {
    super(message);
  }

  /** "retryAfter", "attemptsRemaining" and the like, when the server gave a number. */
  numeric(name: string): number | undefined {
    const value = this.details[name];
    return typeof value === "number" ? value : undefined;
  }
}

/** No server address gave an answer that could be used. */
export class NetworkError extends Error {
  override readonly name = "NetworkError";
}
