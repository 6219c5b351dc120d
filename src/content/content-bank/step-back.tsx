import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "@/shell/controls/button";

/** From a choice back to the one before it. */
export function StepBack({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <Button variant="secondary" size="sm" className="rounded-full" onClick={onClick}>
      <ChevronRight aria-hidden />
      {children}
    </Button>
  );
}
