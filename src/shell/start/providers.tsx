import type { ReactNode } from "react";

/** Everything that stands around every page: the start-up gate and the theme come here. */
export function Providers({ children }: { children: ReactNode }) {
  return children;
}
