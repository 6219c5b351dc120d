import { type ReactNode, useEffect, useState } from "react";
import { useAndroidBack } from "@/shell/controls/back-button";
import { isDatabaseClosed } from "@/store/core/db";
import { startApplication } from "./start-application";

/** Keeps the page back until the application has started. Meanwhile the spinner shows with which every document is delivered. */
export function AppInitGate({ children }: { children: ReactNode }) {
  const [isReady, setIsReady] = useState(false);
  useAndroidBack();
  useEffect(() => {
    // Without its database a page would take the teacher for a new one, and lead her to the first run.
    void startApplication().then(() => setIsReady(!isDatabaseClosed()));
  }, []);
  return isReady && children;
}
