import { type ComponentProps, createContext, type ReactNode, useContext, useState } from "react";
import { createPortal } from "react-dom";
import { cn } from "@/shell/controls/cn";

const ToastArea = createContext<HTMLElement | null>(null);

/**
 * Holds the toasts of everything in it above the bottom navigation, and above a page's save button. They lie over open
 * panels too, because there the teacher is about to save; on a phone they then make way for the sheet.
 */
export function ToastFrame({ children }: { children: ReactNode }) {
  const [area, setArea] = useState<HTMLElement | null>(null);
  return (
    <ToastArea value={area}>
      {children}
      {createPortal(
        <div
          ref={setArea}
          role="status"
          aria-live="polite"
          className={cn(
            "pointer-events-none fixed inset-x-0 bottom-[calc(5rem+env(safe-area-inset-bottom))] z-90 flex flex-col items-center gap-2 px-4",
            "max-lg:in-data-save-bar:bottom-[calc(var(--nav-height)+92px+env(safe-area-inset-bottom))]",
            "max-sm:in-data-open-panel:top-[calc(12px+env(safe-area-inset-top))] max-sm:in-data-open-panel:bottom-auto",
          )}
        />,
        document.body,
      )}
    </ToastArea>
  );
}

/** Taps go through it unless its class says otherwise. */
export function Toast({ className, ...rest }: ComponentProps<"div">) {
  const area = useContext(ToastArea);
  return (
    area &&
    createPortal(
      <div
        className={cn(
          "flex min-h-12 max-w-md items-center gap-2.5 rounded-[24px] bg-toast px-4 py-2 font-medium text-sm text-toast-foreground",
          "transition-[opacity,translate,visibility] duration-(--dur-base) ease-out starting:translate-y-2 starting:opacity-0",
          className,
        )}
        {...rest}
      />,
      area,
    )
  );
}
