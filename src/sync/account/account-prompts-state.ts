import { create } from "zustand";

interface AccountPrompts {
  /** She has signed in before there was a notice, and reads it on every page until she closes it. */
  notice: "none" | "shown" | "closed";
  /** The question about her two sets of records that she has put off, by its time. */
  postponedChoice: string | undefined;
}

/** What holds from page to page until the application loads again. */
export const useAccountPrompts = create<AccountPrompts>(() => ({
  notice: "none",
  postponedChoice: undefined,
}));

/** Asks the question again that she has put off. */
export function requestAccountChoiceSheet(): void {
  useAccountPrompts.setState({ postponedChoice: undefined });
}
