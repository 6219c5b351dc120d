import type { ReactNode } from "react";
import { AppUpdatePrompt } from "@/shell/update/app-update-prompt";
import { AppInitGate } from "./app-init-gate";

/** All that stands around every page, mounted once for each page load. */
export function Providers({ children }: { children: ReactNode }) {
  return (
    <AppInitGate>
      {children}
      <AppUpdatePrompt />
    </AppInitGate>
  );
}
