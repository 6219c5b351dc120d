import type { ReactNode } from "react";

/** On the button that asks for a code. */
export const SEND_CODE = "ارسال کد";

export interface SyncConsentCheckboxProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** The consent without which no code is asked for, with links to the legal texts. Draws nothing yet. */
export function SyncConsentCheckbox(_props: SyncConsentCheckboxProps): ReactNode {
  return null;
}
