import { useId } from "react";
import type { AbsenceDetails } from "@/roster/attendance-service";
import { cn } from "@/shell/controls/cn";
import { FieldLabel } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import { mergeChanges } from "@/store/rules/merge-changes";
import { ExcusedChoiceButtons } from "./excused-choice-buttons";

interface AbsenceFieldsProps {
  /** The reason as it is typed. */
  value: AbsenceDetails;
  onChange: (value: AbsenceDetails) => void;
}

/** What a form asks about an absence. */
export function AbsenceFields({ value, onChange }: AbsenceFieldsProps) {
  const id = useId();
  return (
    <>
      <p className="font-medium">آیا این غیبت موجه بوده است؟</p>
      <ExcusedChoiceButtons value={value.excused} onChange={(excused) => onChange({ ...value, excused })} />
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={id}>علت غیبت (اختیاری)</FieldLabel>
        <textarea
          id={id}
          aria-label="علت غیبت"
          rows={3}
          placeholder="مثلاً: مریض بود"
          value={value.description ?? ""}
          onChange={(event) => onChange({ ...value, description: event.target.value })}
          className={cn(fieldClass, "field-sizing-content max-h-60 min-h-28 resize-none")}
        />
      </div>
    </>
  );
}

/** What she has answered since the form was opened, on top of what is stored by now. */
export function answerOnTopOf(
  stored: AbsenceDetails,
  opened: AbsenceDetails,
  answer: AbsenceDetails,
): AbsenceDetails {
  return mergeChanges(trimmed(answer), trimmed(opened), trimmed(stored));
}

function trimmed({ excused, description }: AbsenceDetails): AbsenceDetails {
  return { excused, description: description?.trim() || undefined };
}
