import { useEffect, useState } from "react";
import { onVoicesChange, readAloud, readVoices, stopReading } from "@/platform/speech-synthesis";

const LANGUAGE = "fa-IR";

function isPersian(voice: SpeechSynthesisVoice): boolean {
  return voice.lang.toLowerCase().startsWith("fa");
}

/** Reads texts aloud in Persian. A screen offers it only while `canSpeak` holds. */
export function useSpeech() {
  const [voices, setVoices] = useState<SpeechSynthesisVoice[]>([]);
  const [speakingId, setSpeakingId] = useState<string | null>(null);

  useEffect(() => {
    const read = () => setVoices(readVoices());
    read();
    const stopListening = onVoicesChange(read);
    return () => {
      stopListening();
      stopReading();
    };
  }, []);

  function speak(text: string, id = text.slice(0, 24)): void {
    if (!text.trim()) return;
    readAloud({
      text,
      lang: LANGUAGE,
      rate: 0.95,
      voice: voices.find(isPersian),
      onStart: () => setSpeakingId(id),
      onEnd: () => setSpeakingId(null),
    });
  }

  return {
    canSpeak: voices.some(isPersian),
    isSpeaking: speakingId !== null,
    /** The key of the text that is being read. */
    speakingId,
    speak,
    stop: stopReading,
  };
}
