import type { ReactNode } from "react";

/** The frame of every page that the teacher uses after the first run. */
export function InAppLayout({ children }: { children: ReactNode }) {
  return <main>{children}</main>;
}
