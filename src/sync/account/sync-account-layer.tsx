import { type ReactNode, useEffect } from "react";
import { pageIsIdle } from "@/platform/idle";
import { useBlockingSlot } from "@/shell/slots/use-slots";
import { sendPendingNotice, startAppSyncEngine } from "../engine/app-sync";

/**
 * The place of all that the account wants to tell the teacher. There are no accounts to choose between yet,
 * and saying so lets the other start-up dialogs open, which wait for this answer.
 */
export function SyncAccountLayer(): ReactNode {
  useBlockingSlot("accountChoice", "idle");
  // Whoever has signed in during the first run comes here without another start of the page.
  useEffect(() => {
    void pageIsIdle().then(() => Promise.allSettled([startAppSyncEngine(), sendPendingNotice()]));
  }, []);
  return null;
}
