import { Search, X } from "lucide-react";
import { useRef } from "react";
import { Button } from "@/shell/controls/button";
import { Input } from "@/shell/controls/input";

interface StudentSearchBoxProps {
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
}

export function StudentSearchBox({ value, onChange, placeholder = "جستجو" }: StudentSearchBoxProps) {
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className="relative grid">
      <Search aria-hidden className="pointer-events-none absolute inset-y-0 start-3.5 my-auto" />
      <Input
        ref={field}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        aria-label={placeholder}
        placeholder={placeholder}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="ps-11 pe-11"
      />
      {value && (
        <Button
          variant="ghost"
          size="icon"
          aria-label="پاک کردن جستجو"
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
