import { CircleAlert } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { cn } from "./cn";
import { showRefusal } from "./show-refusal";

export const labelClass = "font-semibold text-sm";

export function FieldLabel({
  required,
  className,
  children,
  ...rest
}: ComponentProps<"label"> & { required?: boolean }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the field is named by the caller through htmlFor.
    <label {...rest} className={cn(labelClass, className)}>
      {children}
      {required && <RequiredMark />}
    </label>
  );
}

export function RequiredMark() {
  return (
    <span aria-hidden className="ms-1 text-destructive-foreground">
      *
    </span>
  );
}

/** The sentence under a field whose value can't be taken. */
export function FieldError({ id, children }: { id?: string; children: ReactNode }) {
  return (
    <p
      ref={showRefusal}
      id={id}
      data-slot="field-error"
      className="flex items-start gap-1.5 font-medium text-destructive-foreground text-xs"
    >
      <CircleAlert className="mt-0.5 size-4" />
      {children}
    </p>
  );
}

/** The same for an action that failed, announced as it appears. */
export function ActionError({ id, children }: { id?: string; children: ReactNode }) {
  return (
    <div role="alert">
      <FieldError id={id}>{children}</FieldError>
    </div>
  );
}
