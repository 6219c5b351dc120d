import { TextField } from "@/shell/controls/text-field";
import { gregorianToShamsiDisplay } from "@/store/rules/dates";

interface ReportCardDateFieldProps {
  label: string;
  /** A local day. */
  value: string;
  onChange: (date: string) => void;
}

export function ReportCardDateField({ label, value, onChange }: ReportCardDateFieldProps) {
  return (
    <TextField
      label={label}
      type="date"
      dir="ltr"
      // While a part of the date is being typed the field is empty, or holds the year 26, so the last good date counts until the next.
      defaultValue={value}
      onChange={(event) => gregorianToShamsiDisplay(event.target.value) && onChange(event.target.value)}
      onBlur={(event) => {
        event.target.value = value;
      }}
      hint={<p className="text-muted-foreground text-xs">معادل شمسی: {gregorianToShamsiDisplay(value)}</p>}
    />
  );
}
