import { useEffect, useRef, useState } from "react";
import { SpeechRecognition } from "@/platform/speech-recognition";

export interface Dictation {
  /** False until the device has said that it can listen. */
  canDictate: boolean;
  isListening: boolean;
  /** Gives what was heard, or nothing when nothing was understood or the permission is missing. */
  start(): Promise<string | undefined>;
  stop(): Promise<void>;
}

/** Persian dictation through the phone's own listening dialog. */
export function useSpeechRecognition(): Dictation {
  const [canDictate, setCanDictate] = useState(false);
  const [isListening, setListening] = useState(false);
  const isRunning = useRef(false);

  useEffect(() => {
    let isShown = true;
    SpeechRecognition.available().then(
      ({ available }) => isShown && setCanDictate(available),
      () => undefined,
    );
    return () => {
      isShown = false;
      if (isRunning.current) SpeechRecognition.stop().catch(() => undefined);
    };
  }, []);

  function listen(on: boolean) {
    isRunning.current = on;
    setListening(on);
  }

  return {
    canDictate,
    isListening,
    async start() {
      if (!canDictate || isRunning.current) return undefined;
      listen(true);
      try {
        await askPermission().catch(() => undefined);
        const { matches } = await SpeechRecognition.start({ language: "fa-IR", maxResults: 1, popup: true });
        return matches?.[0]?.trim() || undefined;
      } catch {
        return undefined;
      } finally {
        listen(false);
      }
    },
    async stop() {
      if (!isRunning.current) return;
      try {
        await SpeechRecognition.stop();
      } finally {
        listen(false);
      }
    },
  };
}

async function askPermission(): Promise<void> {
  const { speechRecognition } = await SpeechRecognition.checkPermissions();
  if (speechRecognition !== "granted") await SpeechRecognition.requestPermissions();
}
