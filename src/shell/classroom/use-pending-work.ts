import { useEffect } from "react";
import { registerPendingWork } from "./pending-work";

/** Keeps the screen's unsaved input registered while `active` holds and the screen is shown. */
export function usePendingWork(active: boolean, key: string, label: string): void {
  useEffect(() => (active ? registerPendingWork(key, label) : undefined), [active, key, label]);
}
