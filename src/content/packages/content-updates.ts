import { create } from "zustand";
import { getActiveClassroomSnapshot, registerClassroomScopedCache } from "@/shell/classroom/active-classroom";
import { onSeenChanged } from "./content-marks";
import { type ContentUpdateSummary, contentUpdateChecker, NO_UPDATES } from "./content-update-checker";

/** What is announced now. It stays while she visits other pages. */
export const useContentUpdates = create<ContentUpdateSummary>(() => NO_UPDATES);

/** Of several at once only the latest counts. */
let refreshes = 0;

export async function refreshContentUpdates(): Promise<void> {
  const own = ++refreshes;
  const summary = await contentUpdateChecker.checkForBadge();
  if (summary && own === refreshes) useContentUpdates.setState(summary);
}

/** The announcement goes at once, however long the server takes to say what it was about. */
export async function dismissContentUpdates(): Promise<void> {
  clear();
  await contentUpdateChecker.dismissCurrent().catch(() => undefined);
  clear();
}

function clear(): void {
  refreshes++;
  useContentUpdates.setState(NO_UPDATES);
}

onSeenChanged(({ sections }) => {
  const isLeft = (section: number) => !sections.includes(section);
  useContentUpdates.setState(({ updateSections, newSections }) => ({
    updateSections: updateSections.filter(isLeft),
    newSections: newSections.filter(isLeft),
  }));
});

/** Another classroom may be of another grade. */
registerClassroomScopedCache(() => {
  if (getActiveClassroomSnapshot().activeClassroomId) clear();
});
