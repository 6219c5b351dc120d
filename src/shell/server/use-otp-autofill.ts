export interface OtpAutofillOptions {
  /** True while the step that asks for the code is shown. */
  enabled: boolean;
  currentCode: string;
  /** While true the clipboard is left alone. */
  busy?: boolean;
  onCode: (code: string) => void;
  /** Called with a code that stood alone in its text, which may be submitted at once. */
  onVerify?: (code: string) => void;
}

export interface OtpAutofill {
  /** True when there was a text to look at. */
  fillFromClipboard(): Promise<boolean>;
  manualFillAvailable: boolean;
  lastSmsText: string | null;
  /** To be called after a new code was asked for. */
  restartSmsListening(): void;
}

/** Fills the code from the SMS or the clipboard. It finds none yet: the teacher types it. */
export function useOtpAutofill(_options: OtpAutofillOptions): OtpAutofill {
  return {
    fillFromClipboard: async () => false,
    manualFillAvailable: false,
    lastSmsText: null,
    restartSmsListening() {},
  };
}
