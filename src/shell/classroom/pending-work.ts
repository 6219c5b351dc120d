import { createListeners } from "@/platform/listeners";
export interface PendingWorkEntry {
  /** Unique for each screen, such as "parent-meeting-sheet". */
  key: string;
  /** Names the unsaved work to the teacher. */
  label: string;
}

const labels = new Map<string, string>();
const listeners = createListeners();

/**
 * Input that a screen holds and has not saved. While there is any, a switch of classroom asks first and
 * synchronisation waits, so the returned withdrawal must run when the screen goes, whatever happens.
 * Screens use `usePendingWork`, which sees to that.
 */
export function registerPendingWork(key: string, label: string): () => void {
  labels.set(key, label);
  listeners.tell();
  return () => {
    if (labels.delete(key)) listeners.tell();
  };
}

export function getPendingWork(): PendingWorkEntry[] {
  return [...labels].map(([key, label]) => ({ key, label }));
}

export function hasPendingWork(): boolean {
  return labels.size > 0;
}

/** Tells of each entry that comes or goes. Returns the removal. */
export const onPendingWorkChange = listeners.add;

export function buildPendingWorkWarning(entries: readonly Pick<PendingWorkEntry, "label">[]): string | null {
  if (entries.length === 0) return null;
  const work = entries.map((entry) => entry.label).join("، ");
  return `${work} هنوز ثبت نشده است. با تعویض کلاس، این کار ناتمام رها می‌شود.`;
}
