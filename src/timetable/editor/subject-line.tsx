import type { ReactNode } from "react";
import { subjectColorVar } from "@/shell/controls/subject-colors";

/** A line of a list of subjects, led by the subject's colour. */
export function SubjectLine({ color, children }: { color: string | undefined; children: ReactNode }) {
  return (
    <li className="flex items-baseline gap-2">
      <span
        aria-hidden
        style={{ backgroundColor: subjectColorVar(color) }}
        className="size-2 flex-none -translate-y-px rounded-full"
      />
      <span className="min-w-0">{children}</span>
    </li>
  );
}
