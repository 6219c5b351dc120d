import * as Primitive from "@radix-ui/react-dialog";
import type { ComponentProps } from "react";
import { cn } from "./cn";
import { ModalPanel, ModalRoot } from "./modal-panel";

export const Dialog = ModalRoot;

interface DialogContentProps extends ComponentProps<typeof Primitive.Content> {
  showCloseButton?: boolean;
}

export function DialogContent({ className, ...rest }: DialogContentProps) {
  return (
    <ModalPanel
      {...rest}
      family="dialog"
      className={cn(
        "inset-x-0 top-0 bottom-(--keyboard) m-auto grid h-fit max-h-(--panel-height) w-[calc(100%-2rem)] gap-3 rounded-xl border p-4 shadow-card sm:max-w-md",
        className,
      )}
    />
  );
}

export function DialogHeader({ className, ...rest }: ComponentProps<"div">) {
  return <div data-slot="dialog-header" {...rest} className={cn("flex flex-col gap-2", className)} />;
}

export function DialogTitle({ className, ...rest }: ComponentProps<typeof Primitive.Title>) {
  return (
    <Primitive.Title
      data-slot="dialog-title"
      {...rest}
      className={cn(
        "flex min-h-11 items-center ps-12.5 font-bold text-lg leading-normal group-not-has-data-[slot=dialog-close]/panel:ps-0",
        className,
      )}
    />
  );
}

export function DialogDescription({ className, ...rest }: ComponentProps<typeof Primitive.Description>) {
  return (
    <Primitive.Description
      data-slot="dialog-description"
      {...rest}
      className={cn("wrap-anywhere text-muted-foreground text-sm [&_a]:underline", className)}
    />
  );
}
