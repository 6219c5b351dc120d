import { TextField } from "@/shell/controls/text-field";
import { toLatinDigits, toPersianDigits } from "@/store/rules/digits";

interface PersianNumberInputProps {
  label: string;
  placeholder: string;
  value: number | undefined;
  onChange: (value: number | undefined) => void;
}

/** A whole number. What doesn't begin with one leaves the value as it is. */
export function PersianNumberInput({ label, placeholder, value, onChange }: PersianNumberInputProps) {
  return (
    <TextField
      label={label}
      placeholder={placeholder}
      dir="ltr"
      inputMode="numeric"
      value={value === undefined ? "" : toPersianDigits(value)}
      onChange={(event) => {
        const typed = toLatinDigits(event.target.value);
        const number = Number.parseInt(typed, 10);
        if (!typed) onChange(undefined);
        else if (!Number.isNaN(number)) onChange(number);
      }}
    />
  );
}
