import { type ReactNode, useEffect, useState } from "react";
import { useAndroidBack } from "@/shell/controls/back-button";
import { startApplication } from "./start-application";

/** Keeps the page back until the application has started. Meanwhile the spinner shows with which every document is delivered. */
export function AppInitGate({ children }: { children: ReactNode }) {
  const [isReady, setIsReady] = useState(false);
  useAndroidBack();
  useEffect(() => {
    void startApplication().then(() => setIsReady(true));
  }, []);
  return isReady && children;
}
