import { vi } from "vitest";

/** Waits until the check no longer throws. The runner's own limit of one second is too short for a busy machine. */
export function until<T>(check: () => T | Promise<T>): Promise<T> {
  return vi.waitFor(check, { timeout: 20_000 });
}
