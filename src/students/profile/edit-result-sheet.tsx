import { useState } from "react";
import { ScoreEntry } from "@/assessment/score-entry";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { LEVEL_MAP, PERFORMANCE_LEVEL_OPTIONS } from "@/shell/controls/performance-levels";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { GradingScale } from "@/store/core/records";
import { bandLevel, formatScore, levelForScore } from "@/store/rules/scores";
import { type ResultChange, useResultEdits } from "./profile-writes";
import type { ResultEditTarget } from "./result-edit-target";

interface EditResultSheetProps {
  open: boolean;
  target: ResultEditTarget | undefined;
  scale: GradingScale;
  onClose: () => void;
}

/** Changes the score or the level of a question or an exam. */
export function EditResultSheet({ open, target, scale, onClose }: EditResultSheetProps) {
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="ویرایش نتیجه" maxWidthClass="max-w-sm">
      {target && (
        <EditResultForm
          key={`${target.ref.kind}:${target.ref.id}`}
          target={target}
          scale={scale}
          onStored={onClose}
        />
      )}
    </ResponsiveSheet>
  );
}

interface EditResultFormProps {
  target: ResultEditTarget;
  scale: GradingScale;
  onStored: () => void;
}

function EditResultForm({ target, scale, onStored }: EditResultFormProps) {
  const [score, setScore] = useState<number | null>(target.initialScore ?? null);
  const [level, setLevel] = useState(target.initialLevel);
  const [conflict, setConflict] = useState<string>();
  const { update, isSubmitting, error } = useResultEdits();
  const refusal = conflict ?? error;
  const isNumeric = scale === "numeric20";
  const scoreLevel = score === null ? undefined : LEVEL_MAP[levelForScore(score)];

  async function save() {
    const change = isNumeric && score !== null ? { level: levelForScore(score), score } : { level };
    const found = scoreConflict(target, change);
    setConflict(found);
    if (!found && (isAsOpened(target, change) || (await update(target.ref, change)))) onStored();
  }

  return (
    <form
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
    >
      <p className="wrap-anywhere font-semibold">{target.label}</p>
      {isNumeric ? (
        <>
          <ScoreEntry studentLabel="ویرایش" score={score} onScore={setScore} />
          {scoreLevel && (
            <p className="text-sm">
              سطح معادل: <span className={cn("font-semibold", scoreLevel.textClass)}>{scoreLevel.label}</span>
            </p>
          )}
        </>
      ) : (
        <div className="grid grid-cols-2 gap-2">
          {PERFORMANCE_LEVEL_OPTIONS.map((option) => (
            <button
              key={option.value}
              type="button"
              aria-pressed={option.value === level}
              onClick={() => setLevel(option.value)}
              className={cn(
                "press tall-12 rounded-md border-2 px-2 font-semibold",
                option.value === level ? option.className : "border-transparent bg-muted",
              )}
            >
              {option.shortLabel}
            </button>
          ))}
        </div>
      )}
      {target.hasExpectationDetails && (
        <p className="text-muted-foreground text-xs">
          این نتیجه با جدول انتظارات ثبت شده — فقط سطح کلی عوض می‌شود و جزئیات انتظارها دست نمی‌خورد.
        </p>
      )}
      {refusal && <ActionError>{refusal}</ActionError>}
      <Button type="submit" size="lg" busy={isSubmitting} disabled={isNumeric && score === null}>
        {isSubmitting ? "در حال ذخیره..." : "ذخیره تغییرات"}
      </Button>
    </form>
  );
}

/** A result that was marked out of 20 keeps its score until it gets another, and can't have a level that contradicts it. */
function scoreConflict(
  { initialScore }: ResultEditTarget,
  { level, score = initialScore }: ResultChange,
): string | undefined {
  if (score === undefined || bandLevel(score) === level) return undefined;
  return `این نتیجه نمره‌ی ${formatScore(score)} دارد و سطح آن «${LEVEL_MAP[bandLevel(score)].label}» است.`;
}

/** Stored again, it would take back what another device has changed since. */
function isAsOpened(
  { initialLevel, initialScore }: ResultEditTarget,
  { level, score = initialScore }: ResultChange,
): boolean {
  return level === initialLevel && score === initialScore;
}
