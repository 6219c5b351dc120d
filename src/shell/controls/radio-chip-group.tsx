import { useId } from "react";
import { cn } from "./cn";
import { FieldError, labelClass, RequiredMark } from "./field";

interface RadioChipGroupProps<Value extends string | number> {
  label?: string;
  value: string | number | null | undefined;
  onChange: (value: Value) => void;
  options: readonly { value: Value; label: string }[];
  error?: string;
  required?: boolean;
  className?: string;
}

/** Values are compared as texts, since a form may hold "7" where the option says 7. */
export function RadioChipGroup<Value extends string | number>({
  label,
  value,
  onChange,
  options,
  error,
  required,
  className,
}: RadioChipGroupProps<Value>) {
  const id = useId();
  return (
    <div
      role="radiogroup"
      aria-labelledby={label ? `${id}-label` : undefined}
      aria-describedby={error ? `${id}-error` : undefined}
      className={cn("grid min-w-0 gap-1.5", className)}
    >
      {label && (
        <span id={`${id}-label`} className={labelClass}>
          {label}
          {required && <RequiredMark />}
        </span>
      )}
      <div className="flex flex-wrap gap-2">
        {options.map((option) => (
          <label
            key={option.value}
            data-chosen={String(option.value) === String(value)}
            className="chip press touch-area isolate min-w-10 cursor-pointer text-center"
          >
            <input
              type="radio"
              name={id}
              checked={String(option.value) === String(value)}
              // Not `onChange`: a press on the chosen chip counts too.
              onClick={() => onChange(option.value)}
              readOnly
              className="cover-radio z-1"
            />
            {option.label}
          </label>
        ))}
      </div>
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </div>
  );
}
