import { useCallback, useEffect, useRef, useState } from "react";
import { onPageHidden } from "@/platform/visibility";
import { useNoteOfDay } from "./use-note-of-day";

const PAUSE_MS = 800;

/** Typed but not stored, by classroom and day. It outlives the card, so that a full disk doesn't cost her the text. */
const unstored = new Map<string, string>();

interface HomeDailyNote {
  /** Undefined until the stored note has been read. */
  note: string | undefined;
  error: string | null;
  /** Whether the last text couldn't be stored. The next change tries again. */
  isRefused: boolean;
  saveNote: (text: string) => void;
  /** Stores at once what still waits for a pause in the typing. */
  storeNow: () => void;
}

/** Stores a note while it is typed. Her text stands in front of the stored one only until it is stored itself. */
export function useHomeDailyNote(classroomId: string, date: string): HomeDailyNote {
  const key = `${classroomId} ${date}`;
  const { content, error, write } = useNoteOfDay(classroomId, date);
  const [typed, setTyped] = useState(() => unstored.get(key));
  const [isRefused, setRefused] = useState(typed !== undefined);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);

  const storeNow = useCallback(async () => {
    const text = unstored.get(key);
    if (pause.current === undefined || text === undefined) return;
    clearTimeout(pause.current);
    pause.current = undefined;
    try {
      await write(text);
    } catch {
      return setRefused(true);
    }
    setRefused(false);
    // What was typed meanwhile waits for its own turn.
    if (unstored.get(key) !== text) return;
    unstored.delete(key);
    setTyped(undefined);
  }, [key, write]);

  useEffect(() => {
    const stop = onPageHidden(storeNow);
    return () => {
      stop();
      void storeNow();
    };
  }, [storeNow]);

  function saveNote(text: string) {
    unstored.set(key, text);
    setTyped(text);
    clearTimeout(pause.current);
    pause.current = setTimeout(storeNow, PAUSE_MS);
  }

  return {
    note: content === undefined ? undefined : (typed ?? content),
    error,
    isRefused,
    saveNote,
    storeNow,
  };
}
