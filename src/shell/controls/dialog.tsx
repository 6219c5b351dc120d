import * as Primitive from "@radix-ui/react-dialog";
import type { ComponentProps } from "react";
import { cn } from "./cn";
import { PanelClose } from "./sheet";

export const Dialog = Primitive.Root;

interface DialogContentProps extends ComponentProps<typeof Primitive.Content> {
  showCloseButton?: boolean;
}

export function DialogContent({ showCloseButton = true, className, children, ...rest }: DialogContentProps) {
  return (
    <Primitive.Portal>
      <Primitive.Overlay data-slot="dialog-overlay" className="scrim" />
      <Primitive.Content
        {...rest}
        data-slot="dialog-content"
        className={cn(
          "fixed inset-x-0 top-0 bottom-(--keyboard) z-80 m-auto grid h-fit max-h-(--panel-height) w-[calc(100%-2rem)] gap-3 overflow-y-auto overscroll-contain rounded-xl border border-line bg-sheet p-4 shadow-card outline-none sm:max-w-md",
          className,
        )}
      >
        {children}
        {showCloseButton && <PanelClose slot="dialog-close" />}
      </Primitive.Content>
    </Primitive.Portal>
  );
}

export function DialogHeader({ className, ...rest }: ComponentProps<"header">) {
  return <header data-slot="dialog-header" {...rest} className={cn("flex flex-col gap-3", className)} />;
}

export function DialogTitle({ className, ...rest }: ComponentProps<typeof Primitive.Title>) {
  return (
    <Primitive.Title
      data-slot="dialog-title"
      {...rest}
      className={cn("ps-12 font-bold text-lg leading-normal", className)}
    />
  );
}

export function DialogDescription({ className, ...rest }: ComponentProps<typeof Primitive.Description>) {
  return (
    <Primitive.Description
      data-slot="dialog-description"
      {...rest}
      className={cn("text-muted-foreground text-sm [&_a]:underline", className)}
    />
  );
}
