import { Search, X } from "lucide-react";
import { type ComponentProps, useRef } from "react";
import { Button } from "./button";
import { cn } from "./cn";
import { Input } from "./input";

type FieldProps = Pick<ComponentProps<"input">, "placeholder" | "onFocus" | "onBlur" | "onKeyDown">;

interface SearchFieldProps extends FieldProps {
  /** Also stands in the empty field, unless there is a `placeholder`. */
  label: string;
  clearLabel: string;
  value: string;
  onChange: (text: string) => void;
}

export function SearchField({ label, clearLabel, value, onChange, ...field }: SearchFieldProps) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <div className="relative grid">
      <Search aria-hidden className="pointer-events-none absolute inset-y-0 start-3.5 my-auto" />
      <Input
        ref={input}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        aria-label={label}
        placeholder={label}
        {...field}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className={cn("ps-11", value && "pe-11")}
      />
      {value && (
        <Button
          variant="ghost"
          size="icon"
          aria-label={clearLabel}
          className="absolute inset-y-0 end-0.5 my-auto text-muted-foreground"
          onClick={() => {
            onChange("");
            input.current?.focus();
          }}
        >
          <X />
        </Button>
      )}
    </div>
  );
}
