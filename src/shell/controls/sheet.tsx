import * as Primitive from "@radix-ui/react-dialog";
import { X } from "lucide-react";
import { type ComponentProps, createContext, useContext, useEffect, useState } from "react";
import { Button } from "./button";
import { cn } from "./cn";
import { focusPanel, isTopPanel, usePanelKeys, worksByKeys } from "./panel-keys";
import { useKeyboardRoom } from "./use-keyboard-room";

const CloseContext = createContext<(() => void) | undefined>(undefined);

/** A screen that opens one also registers its closing with `registerSheetClose`, for the phone's back button. */
export function Sheet({ onOpenChange, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <CloseContext value={() => onOpenChange?.(false)}>
      <Primitive.Root onOpenChange={onOpenChange} {...rest} />
    </CloseContext>
  );
}

interface SheetContentProps extends ComponentProps<typeof Primitive.Content> {
  side?: "bottom" | "right";
  showCloseButton?: boolean;
  /** A press outside the panel closes the sheet. */
  dismissOnOutsidePointer?: boolean;
}

export function SheetContent({
  side = "right",
  showCloseButton = true,
  dismissOnOutsidePointer = true,
  className,
  children,
  ref,
  onOpenAutoFocus,
  onInteractOutside,
  ...rest
}: SheetContentProps) {
  const [panel, setPanel] = useState<HTMLElement | null>(null);
  useOutsidePress(dismissOnOutsidePointer ? panel : null);
  usePanelKeys(panel);
  useKeyboardRoom(panel);
  return (
    <Primitive.Portal>
      <Primitive.Overlay data-slot="sheet-overlay" className="scrim" />
      <Primitive.Content
        aria-describedby={undefined}
        {...rest}
        ref={(element) => {
          setPanel(element);
          if (typeof ref === "function") return ref(element);
          if (ref) ref.current = element;
        }}
        data-slot="sheet-content"
        data-side={side}
        onOpenAutoFocus={(event) => {
          onOpenAutoFocus?.(event);
          if (event.defaultPrevented) return;
          event.preventDefault();
          if (worksByKeys()) focusPanel(event.currentTarget as HTMLElement);
        }}
        onInteractOutside={(event) => {
          onInteractOutside?.(event);
          event.preventDefault();
        }}
        className={cn(
          "fixed z-80 flex flex-col overflow-y-auto overscroll-contain bg-sheet shadow-sheet outline-none",
          side === "bottom" &&
            "inset-x-0 bottom-(--keyboard) max-h-(--panel-height) rounded-t-xl border-line border-t sm:top-0 sm:m-auto sm:h-fit sm:max-w-md sm:rounded-xl sm:border",
          side === "right" && "inset-y-0 right-0 w-3/4 border-line border-e sm:max-w-sm",
          className,
        )}
      >
        {showCloseButton && <PanelClose slot="sheet-close" />}
        {children}
      </Primitive.Content>
    </Primitive.Portal>
  );
}

/** Stays in the corner while the panel scrolls. */
export function PanelClose({ slot }: { slot: string }) {
  return (
    <div className="sticky top-0 z-10 h-0 flex-none">
      <Primitive.Close data-slot={slot} asChild>
        <Button variant="secondary" size="icon" className="absolute start-3 top-3">
          <X />
          <span className="sr-only">بستن</span>
        </Button>
      </Primitive.Close>
    </div>
  );
}

/** Hears a press before any element does, so that the sheet closes even where the page stops the event. */
function useOutsidePress(panel: HTMLElement | null) {
  const close = useContext(CloseContext);
  useEffect(() => {
    if (!panel || !close) return;
    function hear({ target }: PointerEvent) {
      if (!panel || !(target instanceof Element) || !isTopPanel(panel) || panel.contains(target)) return;
      if (!target.closest("[data-portal-sheet-body]")) close?.();
    }
    document.addEventListener("pointerdown", hear, { capture: true });
    return () => document.removeEventListener("pointerdown", hear, { capture: true });
  }, [panel, close]);
}

export function SheetHeader({ className, ...rest }: ComponentProps<"header">) {
  return (
    <header
      data-slot="sheet-header"
      {...rest}
      className={cn(
        "flex min-h-16 flex-none flex-col justify-center border-line border-b ps-[66px] pe-4 pt-3 pb-2",
        className,
      )}
    />
  );
}

export function SheetFooter({ className, ...rest }: ComponentProps<"footer">) {
  return (
    <footer
      data-slot="sheet-footer"
      {...rest}
      className={cn("mt-auto flex flex-none flex-col gap-2 p-4", className)}
    />
  );
}

export function SheetTitle({ className, ...rest }: ComponentProps<typeof Primitive.Title>) {
  return (
    <Primitive.Title
      data-slot="sheet-title"
      {...rest}
      className={cn("font-bold text-lg leading-normal", className)}
    />
  );
}

export function SheetDescription({ className, ...rest }: ComponentProps<typeof Primitive.Description>) {
  return (
    <Primitive.Description
      data-slot="sheet-description"
      {...rest}
      className={cn("text-muted-foreground text-sm", className)}
    />
  );
}
