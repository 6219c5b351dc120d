import * as Primitive from "@radix-ui/react-dialog";
import type { ComponentProps } from "react";
import { cn } from "./cn";
import { ModalPanel, ModalRoot } from "./modal-panel";
import { focusPanel, worksByKeys } from "./panel-keys";

/** A screen that opens one also registers its closing with `registerSheetClose`, for the phone's back button. */
export const Sheet = ModalRoot;

interface SheetContentProps extends ComponentProps<typeof Primitive.Content> {
  side?: "bottom" | "right";
  showCloseButton?: boolean;
  /** A press outside the panel closes the sheet. */
  dismissOnOutsidePointer?: boolean;
}

export function SheetContent({
  side = "right",
  dismissOnOutsidePointer = true,
  className,
  onOpenAutoFocus,
  onInteractOutside,
  ...rest
}: SheetContentProps) {
  return (
    <ModalPanel
      aria-describedby={undefined}
      {...rest}
      family="sheet"
      data-side={side}
      closeOnPressOutside={dismissOnOutsidePointer}
      onInteractOutside={(event) => {
        onInteractOutside?.(event);
        event.preventDefault();
      }}
      // A finger's focus stays where it is: no keyboard jumps up, no ring appears.
      onOpenAutoFocus={(event) => {
        onOpenAutoFocus?.(event);
        if (event.defaultPrevented) return;
        event.preventDefault();
        if (worksByKeys()) focusPanel(event.currentTarget as HTMLElement);
      }}
      className={cn(
        "flex flex-col shadow-sheet",
        side === "bottom" &&
          "inset-x-0 bottom-(--keyboard) max-h-(--panel-height) rounded-t-xl border-t pb-[env(safe-area-inset-bottom)] sm:top-0 sm:m-auto sm:h-fit sm:max-w-md sm:rounded-xl sm:border",
        side === "right" && "inset-y-0 right-0 w-3/4 border-e sm:max-w-sm",
        className,
      )}
    />
  );
}

/** Stays in sight while the panel scrolls, as the footer does. */
export function SheetHeader({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="sheet-header"
      {...rest}
      className={cn(
        "sticky top-0 z-1 flex min-h-16 flex-none flex-col justify-center border-line border-b bg-sheet ps-16.5 pe-4 pt-3 pb-2",
        "group-not-has-data-[slot=sheet-close]/panel:ps-4",
        className,
      )}
    />
  );
}

/** On a phone held sideways it would leave no room for what stands between, and comes at its end. */
export function SheetFooter({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="sheet-footer"
      {...rest}
      className={cn(
        "bottom-0 z-1 mt-auto mb-[calc(-1*env(safe-area-inset-bottom))] flex flex-none flex-col gap-2 bg-sheet p-4 pb-[calc(1rem+env(safe-area-inset-bottom))] [@media(min-height:480px)]:sticky",
        className,
      )}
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
