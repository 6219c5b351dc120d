import type { ReactNode } from "react";
import { ClosedTabCover } from "@/shell/device/closed-tab-cover";
import { AppInitGate } from "./app-init-gate";
import { ErrorBoundary } from "./error-boundary";
import { LaterPrompts } from "./later-prompts";

/** All that stands around every page, mounted once for each page load. */
export function Providers({ children }: { children: ReactNode }) {
  return (
    <ErrorBoundary>
      <AppInitGate>
        {children}
        <LaterPrompts />
      </AppInitGate>
      <ClosedTabCover />
    </ErrorBoundary>
  );
}
