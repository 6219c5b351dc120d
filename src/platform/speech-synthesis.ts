import { isPhoneShell } from "./native";

export interface Reading {
  text: string;
  lang: string;
  rate: number;
  voice?: SpeechSynthesisVoice;
  onStart(): void;
  /** Comes once, however the reading ends: at its last word, by a failure, stopped, or replaced by another. */
  onEnd(): void;
}

/** Held here because browsers drop an utterance that nobody holds, and then never tell its end. */
let current: { utterance: SpeechSynthesisUtterance; onEnd(): void } | undefined;

/** The browser's speech service. In the phone shell reading aloud is not offered. */
function speechService(): SpeechSynthesis | undefined {
  return isPhoneShell() ? undefined : window.speechSynthesis;
}

export function readVoices(): SpeechSynthesisVoice[] {
  return speechService()?.getVoices() ?? [];
}

/** Many devices give their voices only some time after the page has loaded. Returns the removal. */
export function onVoicesChange(listener: () => void): () => void {
  const service = speechService();
  service?.addEventListener("voiceschanged", listener);
  return () => service?.removeEventListener("voiceschanged", listener);
}

/** Reads aloud, in place of whatever is being read. */
export function readAloud({ text, lang, rate, voice, onStart, onEnd }: Reading): void {
  const service = speechService();
  if (!service) return;
  stopReading();
  const utterance = new SpeechSynthesisUtterance(text);
  utterance.lang = lang;
  utterance.rate = rate;
  utterance.voice = voice ?? null;
  const reading = { utterance, onEnd };
  // A cancelled utterance tells its end late, often after the next one has started.
  const end = () => current === reading && endCurrent();
  utterance.onstart = () => current === reading && onStart();
  utterance.onend = end;
  utterance.onerror = end;
  current = reading;
  service.speak(utterance);
}

export function stopReading(): void {
  speechService()?.cancel();
  endCurrent();
}

function endCurrent(): void {
  const ended = current;
  current = undefined;
  ended?.onEnd();
}
