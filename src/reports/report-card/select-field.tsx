import type { ComponentProps } from "react";
import { BottomSheetSelect } from "@/shell/controls/bottom-sheet-select";
import { labelClass } from "@/shell/controls/field";

interface SelectFieldProps extends ComponentProps<typeof BottomSheetSelect<string>> {
  label: string;
}

export function SelectField({ label, ...select }: SelectFieldProps) {
  return (
    <div className="grid gap-1.5">
      <span className={labelClass}>{label}</span>
      <BottomSheetSelect {...select} />
    </div>
  );
}
