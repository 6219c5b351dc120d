import { useCallback, useState } from "react";
import { useLiveStore } from "@/shell/use-live-store";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { repositories } from "@/store/repositories/repositories";

interface NoteOfDay {
  /** As it is stored now, whoever has written it. Undefined until it has been read: nothing may be typed over it before. */
  content: string | undefined;
  error: string | null;
  /** Ends once the text is stored, unless a newer one is, and `content` knows of it. */
  write: (text: string, typedAt?: string) => Promise<void>;
}

/** The teacher's note about one day of a classroom. Another day takes a component with another `key`. */
export function useNoteOfDay(classroomId: string, date: string): NoteOfDay {
  const [store] = useState(() =>
    createLiveQueryStore({
      fetch: async () => (await repositories.dailyNote.getByClassroomAndDate(classroomId, date))?.content,
      fallback: "",
      fingerprint: (content) => content,
      errorMessage: "خطا در بارگذاری اطلاعات",
    }),
  );
  const { data, isLoading, error } = useLiveStore(store);
  const write = useCallback(
    async (text: string, typedAt?: string) => {
      await repositories.dailyNote.upsert(classroomId, date, text, typedAt);
      await store.refresh();
    },
    [store, classroomId, date],
  );
  return { content: isLoading || error ? undefined : data, error, write };
}
