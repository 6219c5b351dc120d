import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import type { Branch } from "@/store/core/records";
import { gradeHasBranches, SECONDARY_BRANCHES } from "@/store/rules/grades";

interface BranchPickerProps {
  grade: number;
  value: Branch | undefined;
  onChange: (branch: Branch) => void;
  error?: string;
}

/** Draws nothing for a grade without branches. */
export function BranchPicker({ grade, value, onChange, error }: BranchPickerProps) {
  if (!gradeHasBranches(grade)) return null;
  return (
    <RadioChipGroup<Branch>
      label="رشته"
      options={SECONDARY_BRANCHES}
      value={value}
      onChange={(branch) => branch !== value && onChange(branch)}
      error={error}
    />
  );
}
