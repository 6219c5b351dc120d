import { ChevronDown } from "lucide-react";
import { type ComponentProps, useId } from "react";
import { cn } from "./cn";
import { FieldError, FieldLabel } from "./field";
import { fieldClass } from "./input";

interface SelectNativeProps extends ComponentProps<"select"> {
  label?: string;
  error?: string;
}

export function SelectNative({ label, error, id, className, children, ...rest }: SelectNativeProps) {
  const ownId = useId();
  const selectId = id ?? ownId;
  return (
    <div className="grid gap-1.5">
      {label && <FieldLabel htmlFor={selectId}>{label}</FieldLabel>}
      <div className="relative">
        <select
          aria-invalid={error ? true : undefined}
          aria-describedby={error ? `${selectId}-error` : undefined}
          {...rest}
          id={selectId}
          className={cn(fieldClass, "appearance-none pe-10", className)}
        >
          {children}
        </select>
        <ChevronDown
          size={18}
          className="pointer-events-none absolute inset-y-0 end-3.5 my-auto text-muted-foreground"
        />
      </div>
      {error && <FieldError id={`${selectId}-error`}>{error}</FieldError>}
    </div>
  );
}
