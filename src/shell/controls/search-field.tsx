import { Search, X } from "lucide-react";
import { useRef } from "react";
import { Button } from "./button";
import { Input } from "./input";

interface SearchFieldProps {
  /** Also stands in the empty field. */
  label: string;
  clearLabel: string;
  value: string;
  onChange: (text: string) => void;
}

export function SearchField({ label, clearLabel, value, onChange }: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className="relative grid">
      <Search aria-hidden className="pointer-events-none absolute inset-y-0 start-3.5 my-auto" />
      <Input
        ref={field}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        aria-label={label}
        placeholder={label}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="ps-11 pe-11"
      />
      {value && (
        <Button
          variant="ghost"
          size="icon"
          aria-label={clearLabel}
          className="absolute inset-y-0 end-0.5 my-auto text-muted-foreground"
          onClick={() => {
            onChange("");
            field.current?.focus();
          }}
        >
          <X />
        </Button>
      )}
    </div>
  );
}
