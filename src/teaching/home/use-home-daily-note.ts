import { useCallback, useEffect, useRef, useState } from "react";
import { browserStorage } from "@/platform/storage";
import { unsavedCopies } from "@/platform/unsaved-copies";
import { onPageHidden } from "@/platform/visibility";
import { now } from "@/store/core/ids";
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

interface Typed {
  text: string;
  /** The moment of the last letter. A tab may come to storing it much later, when another one holds a newer text. */
  at: string;
}

/**
 * Stores a note while it is typed. Her text stands in front of the stored one only until it is stored itself; meanwhile
 * the browser keeps a copy of each letter, which survives a reload, a killed page and a full database.
 */
export function useHomeDailyNote(classroomId: string, date: string): HomeDailyNote {
  const copy = `dorvik-daily-note:${classroomId}:${date}`;
  const { content, error, write } = useNoteOfDay(classroomId, date);
  const [typed, setTyped] = useState(() => readCopy(copy));
  const [isRefused, setRefused] = useState(false);
  const latest = useRef(typed);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);

  const storeNow = useCallback(async () => {
    const storing = latest.current;
    if (pause.current === undefined || storing === undefined) return;
    clearTimeout(pause.current);
    pause.current = undefined;
    try {
      await write(storing.text, storing.at);
    } catch (failure) {
      // Where nothing may be written, another try at the next visit would only be refused again.
      if (failure instanceof TeacherError) unsavedCopies.forget(copy, storing.at);
      return setRefused(true);
    }
    setRefused(false);
    // What was typed meanwhile waits for its own turn.
    if (latest.current !== storing) return;
    latest.current = undefined;
    unsavedCopies.forget(copy, storing.at);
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
    const next = { text, at: now() };
    if (latest.current) unsavedCopies.forget(copy, latest.current.at);
    latest.current = next;
    unsavedCopies.keep(copy, next);
    setTyped(next);
    storeAfterPause();
  }

  return {
    note: content === undefined ? undefined : (typed?.text ?? content),
    error,
    isRefused,
    saveNote,
    storeNow,
  };
}

function readCopy(copy: string): Typed | undefined {
  const [key = copy] = unsavedCopies.keysOf(copy);
  const stored = browserStorage.readJson(key);
  if (isTyped(stored)) return stored;
  // Earlier versions kept the text alone.
  const text = browserStorage.read(key);
  return text === null ? undefined : { text, at: now() };
}

function isTyped(value: unknown): value is Typed {
  return typeof value === "object" && value !== null && "text" in value && "at" in value;
}
