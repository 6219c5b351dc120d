import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { readClipboard } from "@/platform/clipboard";
import { isPhoneShell, listenInShell, onAppActive } from "@/platform/native";
import { SmsOtpPlugin } from "@/platform/native-modules";
import { onPageVisible, onWindowFocus } from "@/platform/visibility";
import { toLatinDigits } from "@/store/rules/digits";

/** The page has hardly come back when it may read the clipboard. */
const AFTER_RETURN_MS = 300;
const AFTER_START_MS = 500;

interface OtpAutofillOptions {
  /** True while the step that asks for the code is shown. */
  enabled: boolean;
  currentCode: string;
  /** While true the clipboard is left alone. */
  busy?: boolean;
  onCode: (code: string) => void;
  /** Called with a code that stood alone in its text, which may be submitted at once. */
  onVerify?: (code: string) => void;
}

interface OtpAutofill {
  /** True when there was a text to look at. */
  fillFromClipboard(): Promise<boolean>;
  manualFillAvailable: boolean;
  lastSmsText: string | null;
  /** To be called after a new code was asked for. */
  restartSmsListening(): void;
}

/** Fills the code from the SMS or the clipboard. Where neither can be read, the teacher types it. */
export function useOtpAutofill(options: OtpAutofillOptions): OtpAutofill {
  const { enabled } = options;
  const [lastSmsText, setLastSmsText] = useState<string | null>(null);
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });

  useEffect(() => {
    if (!enabled) return;
    // A year that was copied once must not be sent as a code at every return to the page.
    const examined = new Set<string>();
    const examineOnce = (text: string) => {
      if (!examined.has(text)) fillFrom(text, latest.current);
      examined.add(text);
    };

    let timer: ReturnType<typeof setTimeout> | undefined;
    let isListening = true;
    const readClipboardIn = (ms: number) => {
      clearTimeout(timer);
      timer = setTimeout(async () => {
        const text = latest.current.busy ? null : await readClipboard();
        if (text && isListening) examineOnce(text);
      }, ms);
    };
    readClipboardIn(AFTER_START_MS);
    const onReturn = () => readClipboardIn(AFTER_RETURN_MS);
    const onSms = (text: string) => {
      setLastSmsText(text);
      examineOnce(text);
    };
    const stop = isPhoneShell() ? listenOnPhone(onSms, onReturn) : listenInBrowser(onReturn);
    return () => {
      isListening = false;
      clearTimeout(timer);
      stop();
    };
  }, [enabled]);

  return {
    async fillFromClipboard() {
      if (latest.current.busy) return false;
      const text = (await readClipboard()) ?? lastSmsText;
      if (text) fillFrom(text, latest.current);
      return text !== null;
    },
    manualFillAvailable: lastSmsText !== null,
    lastSmsText,
    restartSmsListening() {
      if (enabled && isPhoneShell()) startSmsHint();
    },
  };
}

function fillFrom(text: string, { currentCode, onCode, onVerify }: OtpAutofillOptions): void {
  const found = findCode(text);
  if (!found || found.code === currentCode) return;
  onCode(found.code);
  if (found.isWholeText) onVerify?.(found.code);
}

function listenOnPhone(onSms: (text: string) => void, onReturn: () => void): () => void {
  const stopSms = listenInShell<{ text: string }>(
    (hear) => SmsOtpPlugin.addListener("smsOtp", hear),
    ({ text }) => onSms(text),
  );
  const stopReturns = onAppActive(() => {
    startSmsHint();
    onReturn();
  });
  startSmsHint();
  return () => {
    stopSms();
    stopReturns();
    SmsOtpPlugin.stopSmsCodeHint().catch(() => undefined);
  };
}

function startSmsHint(): void {
  SmsOtpPlugin.startSmsCodeHint().catch(() => undefined);
}

function listenInBrowser(onReturn: () => void): () => void {
  const stops = [onWindowFocus(onReturn), onPageVisible(onReturn)];
  return () => {
    for (const stop of stops) stop();
  };
}

interface FoundCode {
  code: string;
  /** A text of nothing but the code can hardly be anything else. */
  isWholeText: boolean;
}

function findCode(text: string): FoundCode | undefined {
  const latin = toLatinDigits(text).trim();
  if (/^\d{4,8}$/.test(latin)) return { code: latin, isWholeText: true };
  const code = /(?::|کد|code)\D*(\d{4,8})(?!\d)/i.exec(latin)?.[1];
  return code ? { code, isWholeText: false } : undefined;
}
