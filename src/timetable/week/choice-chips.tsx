import { useId } from "react";
import { labelClass } from "@/shell/controls/field";

interface ChoiceChipsProps<Id extends string | number> {
  label: string;
  options: readonly { id: Id; label: string }[];
  value: Id | undefined;
  onChange: (id: Id) => void;
}

/** A radio group drawn as chips. */
export function ChoiceChips<Id extends string | number>(props: ChoiceChipsProps<Id>) {
  const { label, options, value, onChange } = props;
  const name = useId();
  return (
    <div role="radiogroup" aria-labelledby={name} className="grid gap-1.5">
      <span id={name} className={labelClass}>
        {label}
      </span>
      <div className="flex flex-wrap gap-2">
        {options.map((option) => (
          <label
            key={option.id}
            data-chosen={option.id === value}
            className="chip press touch-area isolate cursor-pointer has-focus-visible:outline-3 has-focus-visible:outline-ring has-focus-visible:outline-offset-2"
          >
            <input
              type="radio"
              name={name}
              checked={option.id === value}
              onChange={() => onChange(option.id)}
              className="absolute inset-0 z-1 cursor-pointer opacity-0"
            />
            {option.label}
          </label>
        ))}
      </div>
    </div>
  );
}
