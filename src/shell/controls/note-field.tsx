import type { ComponentProps } from "react";
import { toPersianDigits } from "@/store/rules/digits";
import { cn } from "./cn";
import { fieldClass } from "./input";

const LIMIT = 500;
const COUNTED_FROM = 400;

interface NoteFieldProps extends Pick<ComponentProps<"textarea">, "disabled" | "onBlur" | "autoFocus"> {
  placeholder: string;
  value: string;
  onType: (text: string) => void;
}

export function NoteField({ placeholder, value, onType, ...rest }: NoteFieldProps) {
  return (
    <div className="grid gap-1">
      <textarea
        {...rest}
        rows={3}
        maxLength={LIMIT}
        aria-label={placeholder}
        placeholder={placeholder}
        className={cn(fieldClass, "field-sizing-content max-h-60 min-h-28 resize-none")}
        value={value}
        onChange={(event) => onType(event.target.value)}
      />
      {value.length > COUNTED_FROM && (
        <p className="text-end text-muted-foreground text-xs">
          {toPersianDigits(`${value.length}/${LIMIT}`)}
        </p>
      )}
    </div>
  );
}
