import { vi } from "vitest";
import { replaceProperty } from "./fake-browser";

class FakeUtterance {
  lang = "";
  rate = 1;
  voice: { lang: string } | null = null;
  onstart?: () => void;
  onend?: () => void;
  onerror?: () => void;
  readonly text: string;

  constructor(text: string) {
    this.text = text;
  }
}

/** A speech service that says nothing by itself: the test starts and ends each utterance of `spoken`. */
class FakeSpeech extends EventTarget {
  readonly spoken: FakeUtterance[] = [];
  readonly cancel = vi.fn();
  #voices: { lang: string }[] = [];

  getVoices() {
    return this.#voices;
  }

  setVoices(...langs: string[]) {
    this.#voices = langs.map((lang) => ({ lang }));
    this.dispatchEvent(new Event("voiceschanged"));
  }

  speak(utterance: FakeUtterance) {
    this.spoken.push(utterance);
  }
}

/** Replaces the browser's speech service until the test has ended. */
export function installSpeech(...langs: string[]): FakeSpeech {
  const speech = new FakeSpeech();
  speech.setVoices(...langs);
  replaceProperty(window, "speechSynthesis", () => speech);
  replaceProperty(window, "SpeechSynthesisUtterance", () => FakeUtterance);
  return speech;
}
