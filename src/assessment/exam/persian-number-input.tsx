import { rewriteField } from "@/shell/controls/rewrite-field";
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
      value={toPersianDigits(value)}
      onChange={({ target }) => {
        const number = numberIn(target.value);
        if (!target.value) onChange(undefined);
        else if (number !== undefined) {
          rewriteField(target, (text) => toPersianDigits(numberIn(text)));
          onChange(number);
        }
      }}
    />
  );
}

function numberIn(text: string): number | undefined {
  const number = Number.parseInt(toLatinDigits(text), 10);
  return Number.isNaN(number) ? undefined : number;
}
