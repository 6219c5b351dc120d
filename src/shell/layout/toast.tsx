import type { ComponentProps } from "react";
import { cn } from "@/shell/controls/cn";

/** A pill above the bottom navigation. Taps go through it unless its class says "pointer-events-auto". */
export function Toast({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div className="pointer-events-none fixed inset-x-0 bottom-[calc(5rem+env(safe-area-inset-bottom))] z-(--z-nav) flex items-end justify-center px-4">
      <div
        className={cn(
          "flex min-h-12 max-w-md items-center gap-2.5 rounded-[24px] bg-toast px-4 py-2 font-medium text-sm text-toast-foreground",
          "transition-[opacity,translate,visibility] duration-(--dur-base) ease-out starting:translate-y-2 starting:opacity-0",
          className,
        )}
        {...rest}
      />
    </div>
  );
}
