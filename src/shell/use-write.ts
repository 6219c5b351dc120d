import { useCallback, useRef, useState } from "react";
import { errorSentence } from "./error-sentence";

/** Shown for every error without a sentence of its own. A function puts all errors in words. */
type Fallback = string | ((error: unknown) => string);

export interface Write {
  isBusy: boolean;
  /** Why the last attempt failed, in a sentence for the teacher. */
  error: string | undefined;
  /**
   * Gives true once the action is done, so only then is a form emptied or closed; false after a failure, and at once
   * while an earlier action still runs. It never rejects.
   */
  run(action: () => Promise<unknown>, fallback: Fallback): Promise<boolean>;
  /** For when a sheet opens again, or the teacher turns to something else in it. */
  clearError(): void;
}

/** How a screen stores what the teacher did: one thing at a time. */
export function useWrite(): Write {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const isRunning = useRef(false);

  const run = useCallback(async (action: () => Promise<unknown>, fallback: Fallback): Promise<boolean> => {
    // The second of two quick taps comes before the screen is drawn again.
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setError(undefined);
    try {
      await action();
      return true;
    } catch (failure) {
      setError(typeof fallback === "string" ? errorSentence(failure, fallback) : fallback(failure));
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }, []);

  const clearError = useCallback(() => setError(undefined), []);
  return { isBusy, error, run, clearError };
}
