import { type ComponentProps, type ReactNode, useId } from "react";
import { FieldError, FieldLabel } from "./field";
import { Input } from "./input";

interface TextFieldProps extends Omit<ComponentProps<"input">, "id" | "className"> {
  label: string;
  error?: string | undefined;
  /** Stands under the field in place of a message. */
  hint?: ReactNode;
}

/** One line of text under its label. */
export function TextField({ label, error, hint, required, ...rest }: TextFieldProps) {
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <FieldLabel htmlFor={id} required={required}>
        {label}
      </FieldLabel>
      <Input
        autoComplete="off"
        {...rest}
        id={id}
        aria-required={required}
        aria-invalid={error ? true : undefined}
        aria-describedby={`${id}-below`}
        className="read-only:bg-muted"
      />
      <div id={`${id}-below`} className="contents">
        {error ? <FieldError>{error}</FieldError> : hint}
      </div>
    </div>
  );
}
