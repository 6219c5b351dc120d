import { create } from "zustand";
import { onPageHidden } from "@/platform/visibility";
import { homeworkService } from "../homework-service";
import { homeworkListStore } from "./homework-list-store";

const TAKE_BACK_MS = 4000;

type Deletion = "waiting" | "refused";

/** The homework that she has deleted and may still take back, by its id. It outlives the page: whoever leaves has decided. */
export const useHomeworkDeletions = create<Readonly<Record<string, Deletion | undefined>>>(() => ({}));

const timers = new Map<string, ReturnType<typeof setTimeout>>();

// Whoever puts the phone away has decided too, and no timer outlives a closed application.
onPageHidden(deleteWaiting);
// A page that is loaded anew hides only with its end, too late for the database.
window.addEventListener("beforeunload", deleteWaiting);

function deleteWaiting(): void {
  for (const id of timers.keys()) void deleteNow(id);
}

export function deleteHomeworkSoon(id: string): void {
  mark(id, "waiting");
  timers.set(
    id,
    setTimeout(() => void deleteNow(id), TAKE_BACK_MS),
  );
}

export function takeBackDeletion(id: string): void {
  stopTimer(id);
  mark(id, undefined);
}

function stopTimer(id: string): void {
  clearTimeout(timers.get(id));
  timers.delete(id);
}

async function deleteNow(id: string): Promise<void> {
  stopTimer(id);
  try {
    await homeworkService.deleteHomework(id);
    // Only once the list is without it: it would come back for a moment.
    await homeworkListStore.refresh();
    mark(id, undefined);
  } catch {
    mark(id, "refused");
  }
}

function mark(id: string, deletion: Deletion | undefined): void {
  useHomeworkDeletions.setState({ [id]: deletion });
}
