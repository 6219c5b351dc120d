import { useCallback, useEffect, useRef, useState } from "react";
import { browserStorage } from "@/platform/storage";
import { onPageHidden } from "@/platform/visibility";
import { TeacherError } from "@/store/core/teacher-error";
import { useNoteOfDay } from "./use-note-of-day";

const PAUSE_MS = 800;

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

/**
 * Stores a note while it is typed. Her text stands in front of the stored one only until it is stored itself; meanwhile
 * the browser keeps a copy of each letter, which survives a reload, a killed page and a full database.
 */
export function useHomeDailyNote(classroomId: string, date: string): HomeDailyNote {
  const copy = `dorvik-daily-note:${classroomId}:${date}`;
  const { content, error, write } = useNoteOfDay(classroomId, date);
  const [typed, setTyped] = useState(() => browserStorage.read(copy) ?? undefined);
  const [isRefused, setRefused] = useState(false);
  const latest = useRef(typed);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);

  const storeNow = useCallback(async () => {
    const text = latest.current;
    if (pause.current === undefined || text === undefined) return;
    clearTimeout(pause.current);
    pause.current = undefined;
    try {
      await write(text);
    } catch (failure) {
      // Where nothing may be written, another try at the next visit would only be refused again.
      if (failure instanceof TeacherError) forgetCopy(copy, text);
      return setRefused(true);
    }
    setRefused(false);
    // What was typed meanwhile waits for its own turn.
    if (latest.current !== text) return;
    latest.current = undefined;
    forgetCopy(copy, text);
    setTyped(undefined);
  }, [copy, write]);

  const storeAfterPause = useCallback(() => {
    clearTimeout(pause.current);
    pause.current = setTimeout(storeNow, PAUSE_MS);
  }, [storeNow]);

  useEffect(() => {
    // Left over from a page that ended too soon.
    if (latest.current !== undefined) storeAfterPause();
    const stop = onPageHidden(storeNow);
    return () => {
      stop();
      void storeNow();
    };
  }, [storeNow, storeAfterPause]);

  function saveNote(text: string) {
    latest.current = text;
    browserStorage.write(copy, text);
    setTyped(text);
    storeAfterPause();
  }

  return {
    note: content === undefined ? undefined : (typed ?? content),
    error,
    isRefused,
    saveNote,
    storeNow,
  };
}

/** Another tab may have written a newer text there, which only that copy holds. */
function forgetCopy(copy: string, text: string): void {
  if (browserStorage.read(copy) === text) browserStorage.remove(copy);
}
