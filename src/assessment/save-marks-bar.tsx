import type { ReactNode } from "react";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { SaveBar } from "@/shell/controls/save-bar";
import { toPersianDigits } from "@/store/rules/digits";

interface SaveMarksBarProps {
  hintId: string;
  /** What to do first, while nobody is marked. */
  hint: string;
  label: string;
  markedCount: number;
  canSave: boolean;
  isSaving: boolean;
  error: string | undefined;
  onSave: () => void;
  /** What became of the last save. */
  children?: ReactNode;
}

/** Closes a page on which students are marked. */
export function SaveMarksBar({
  hintId,
  hint,
  label,
  markedCount,
  canSave,
  isSaving,
  error,
  onSave,
  children,
}: SaveMarksBarProps) {
  const isEmpty = markedCount === 0;
  return (
    // The lines above the button need a ground, too.
    <SaveBar className="grid gap-2 before:-top-10">
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {/* Stands there before its message: many screen readers speak only what changes in it. */}
      <output className="contents">{children}</output>
      {isEmpty && !isSaving && (
        <p id={hintId} className="text-balance text-center text-muted-foreground text-sm">
          {hint}
        </p>
      )}
      <Button
        size="lg"
        className="w-full"
        busy={isSaving}
        disabled={isEmpty || !canSave}
        aria-describedby={isEmpty ? hintId : undefined}
        onClick={() => {
          if (!leadToWrongScore()) onSave();
        }}
      >
        {isSaving ? "در حال ذخیره..." : isEmpty ? label : `${label} ${toPersianDigits(markedCount)} دانش‌آموز`}
      </Button>
    </SaveBar>
  );
}

/** A field that holds what is no score counts as empty, and its mark would be lost without a word. */
function leadToWrongScore(): boolean {
  const field = document.querySelector<HTMLInputElement>("input:invalid");
  // A phone leaves the focus in the field when the button is tapped, and the fault shows only once the field was left.
  field?.blur();
  field?.focus();
  return field !== null;
}
