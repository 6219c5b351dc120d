import { useState } from "react";
import { openBazaarPage } from "@/shell/server/app-store";

export const STORE_FAILURE =
  "کافه بازار باز نشد. خودت کافه بازار را باز کن و دورویک را از «به‌روزرسانی‌ها» به‌روز کن.";

/** Opens the application's page in the app store, and remembers whether that failed. */
export function useStorePage() {
  const [hasFailed, setFailed] = useState(false);
  const openStorePage = async () => {
    setFailed(false);
    const { ok } = await openBazaarPage();
    setFailed(!ok);
  };
  return { hasFailed, openStorePage };
}
