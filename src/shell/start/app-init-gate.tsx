import { type ReactNode, useEffect, useState } from "react";
import { useAndroidBack } from "@/shell/controls/back-button";
import { DATABASE_BLOCKED, db, isDatabaseClosed } from "@/store/core/db";
import { FailureScreen, NOT_OPENED } from "./failure-screen";
import { startApplication } from "./start-application";

const BLOCKED = "نسخه‌ی قدیمی‌تر برنامه در زبانه‌ی دیگری باز است. آن را ببند؛ این صفحه خودش ادامه می‌دهد.";
const NO_DATABASE =
  "این مرورگر جایی برای نگه داشتن اطلاعات نمی‌دهد. اگر در پنجره‌ی ناشناس هستی، برنامه را در پنجره‌ی معمولی باز کن.";

/** Keeps the page back until the application has started. Meanwhile the spinner shows with which every document is delivered. */
export function AppInitGate({ children }: { children: ReactNode }) {
  const [isReady, setIsReady] = useState(false);
  const trouble = useDatabaseTrouble();
  useAndroidBack();
  useEffect(() => {
    // Without its database a page would take the teacher for a new one, and lead her to the first run.
    void startApplication().then(() => setIsReady(db.isOpen() && !isDatabaseClosed()));
  }, []);
  if (isReady) return children;
  return trouble && <FailureScreen>{trouble}</FailureScreen>;
}

/** What would keep the start waiting for ever. A long upgrade on a slow phone is no trouble. */
function useDatabaseTrouble(): string | undefined {
  const [trouble, setTrouble] = useState<string>();
  useEffect(() => {
    const tell = () => setTrouble(BLOCKED);
    // The database is opened before the page is drawn, so it may have told already.
    if (db.isBlocked) tell();
    window.addEventListener(DATABASE_BLOCKED, tell);
    db.open().catch((error) => {
      if (!isDatabaseClosed()) setTrouble(error.name === "MissingAPIError" ? NO_DATABASE : NOT_OPENED);
    });
    return () => window.removeEventListener(DATABASE_BLOCKED, tell);
  }, []);
  return trouble;
}
