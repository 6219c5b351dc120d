import type { ReactNode } from "react";

interface SectionHeadingProps {
  id?: string;
  /** A badge, a count or a small button. */
  end?: ReactNode;
  children: ReactNode;
}

/** Names a part of a page, as the first thing in its `section`. What can be folded away takes `Fold`. */
export function SectionHeading({ id, end, children }: SectionHeadingProps) {
  return (
    <header className="mt-2 flex flex-wrap items-center gap-2 px-1">
      <h2 id={id} className="grow font-bold text-lg">
        {children}
      </h2>
      {end}
    </header>
  );
}
