import { type ReactNode, useEffect, useState } from "react";
import { useAndroidBack } from "@/shell/controls/back-button";
import { startApplication } from "./start-application";

/** Shows the spinner with which every page is delivered until the application has started, then the page. */
export function AppInitGate({ children }: { children: ReactNode }) {
  const [isReady, setIsReady] = useState(false);
  useAndroidBack();
  useEffect(() => {
    void startApplication().then(() => setIsReady(true));
  }, []);
  if (isReady) return children;
  return <div className="start-spinner" role="status" aria-label="در حال آماده‌سازی" />;
}
