import { ChevronDown, ChevronLeft } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn";
import { type Press, Pressable } from "./pressable";

interface ListRowProps extends Press {
  /** A number, an icon or a stroke of colour. The list's `--rule-start` says where the text begins. */
  mark?: ReactNode;
  title: ReactNode;
  /** The second line. */
  detail?: ReactNode;
  /** A badge, or an action of its own: see `RowAction`. */
  end?: ReactNode;
  /** Given, a press unfolds the children. */
  isOpen?: boolean;
  className?: string;
  children?: ReactNode;
}

/** One thing of a list, in `<ul className="card rows">`. With `href` or `onClick` the whole row can be pressed. */
export function ListRow(props: ListRowProps) {
  const { mark, title, detail, end, isOpen, className, children, href, onClick } = props;
  const isPressable = href !== undefined || onClick !== undefined;
  const isFold = isOpen !== undefined;
  const words = (
    <span className="wrap-break-word min-w-0 flex-1">
      <span className="block font-semibold leading-relaxed">{title}</span>
      {detail && (
        <span className="wrap-anywhere block whitespace-pre-line text-muted-foreground text-xs">
          {detail}
        </span>
      )}
    </span>
  );
  return (
    <li className={cn("relative px-4 py-2 has-[[data-row]:active]:bg-muted", className)}>
      <div className="flex min-h-11 items-center gap-3">
        {mark}
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-1">
          {isPressable ? (
            // Its area is the whole row; what stands after it lies above.
            <Pressable
              data-row
              href={href}
              onClick={onClick}
              aria-expanded={isOpen}
              className="flex max-w-full flex-[1_1_7.5em] items-center gap-2 text-start after:absolute after:inset-0 focus-visible:outline-none focus-visible:after:outline-3 focus-visible:after:outline-ring focus-visible:after:-outline-offset-3"
            >
              {words}
              {isFold && <ChevronDown aria-hidden className="fold-chevron size-4 text-muted-foreground" />}
            </Pressable>
          ) : (
            <span className="flex max-w-full flex-[1_1_7.5em]">{words}</span>
          )}
          {end && (
            <div data-row-end className="flex max-w-full flex-none items-center">
              {end}
            </div>
          )}
        </div>
        {isPressable && !isFold && (
          // Beside an action of its own it would look like one more.
          <ChevronLeft
            aria-hidden
            className="text-muted-foreground [:has([data-row-end]_:is(a,button))+&]:hidden"
          />
        )}
      </div>
      {isOpen !== false && children && <div className="relative pt-2 pb-1">{children}</div>}
    </li>
  );
}
