import type { ReactNode } from "react";
import { useBlockingSlot } from "@/shell/slots/use-slots";

/**
 * The place of all that the account wants to tell the teacher. There are no accounts to choose between yet,
 * and saying so lets the other start-up dialogs open, which wait for this answer.
 */
export function SyncAccountLayer(): ReactNode {
  useBlockingSlot("accountChoice", "idle");
  return null;
}
