import { useId, useState } from "react";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { Input } from "@/shell/controls/input";
import { LEVEL_MAP } from "@/shell/controls/performance-levels";
import { bandLevel, formatScore, parseScore, SCORE_PARSE_MESSAGE } from "@/store/rules/scores";

const QUICK_SCORES = [20, 19, 18, 17, 16];
/** Longer than a finger or a mouse button presses. */
const PRESS_MS = 250;

interface ScoreEntryProps {
  /** The student's full name, for the field's accessible name. */
  studentLabel: string;
  score: number | null;
  /** Called with null while the typed text is no valid score. */
  onScore: (score: number | null) => void;
}

/** A score out of 20 with a few ready ones beside it. */
export function ScoreEntry({ studentLabel, score, onScore }: ScoreEntryProps) {
  const errorId = useId();
  const [text, setText] = useState(() => textOf(score));
  const [isTouched, setTouched] = useState(false);
  const [seenScore, setSeenScore] = useState(score);
  if (score !== seenScore) {
    setSeenScore(score);
    // The teacher's own way of writing the score stays; a text that is no score yet has just reported null itself.
    if (scoreIn(text) !== score) {
      setText(textOf(score));
      setTouched(false);
    }
  }

  const parsed = parseScore(text);
  const error = isTouched && !parsed.ok ? SCORE_PARSE_MESSAGE[parsed.reason] : "";

  function report(next: number | null) {
    setTouched(false);
    onScore(next);
  }

  return (
    <div className="grid gap-1.5">
      <div className="flex flex-wrap items-center gap-1.5">
        <Input
          ref={(field) => field?.setCustomValidity(parsed.ok ? "" : SCORE_PARSE_MESSAGE[parsed.reason])}
          inputMode="decimal"
          enterKeyHint="next"
          autoComplete="off"
          placeholder="نمره"
          aria-label={`نمره‌ی ${studentLabel} از ۲۰`}
          aria-invalid={error ? true : undefined}
          aria-describedby={error ? errorId : undefined}
          className={cn(
            "max-w-20 flex-[1_0_3.75rem] px-1 text-center",
            score !== null && !error && lookOf(score),
          )}
          value={text}
          onChange={(event) => {
            const typed = parseScore(event.target.value);
            setText(event.target.value);
            report(typed.ok ? typed.value : null);
          }}
          onKeyDown={(event) => {
            if (event.key !== "Enter") return;
            const next = nextScoreField(event.currentTarget);
            // Selected alone it may stay below the save button.
            next?.focus();
            next?.select();
          }}
          onBlur={() => {
            // At once the error would move away what she is just pressing, and the press would be lost.
            if (score === null) setTimeout(() => setTouched(true), PRESS_MS);
            else setText(formatScore(score));
          }}
        />
        {QUICK_SCORES.map((quick) => (
          <button
            key={quick}
            type="button"
            aria-pressed={quick === score}
            className={cn(
              "press touch-area relative grid min-h-10 min-w-10 place-items-center rounded-md border font-semibold text-sm",
              quick === score ? lookOf(quick) : LEVEL_MAP.good.unselectedClass,
            )}
            onClick={() => {
              const next = quick === score ? null : quick;
              setText(textOf(next));
              report(next);
            }}
          >
            {formatScore(quick)}
          </button>
        ))}
      </div>
      {error && <ActionError id={errorId}>{error}</ActionError>}
    </div>
  );
}

function nextScoreField(field: HTMLInputElement): HTMLInputElement | undefined {
  const fields = [...document.querySelectorAll<HTMLInputElement>("input[enterkeyhint=next]")];
  return fields[fields.indexOf(field) + 1];
}

function textOf(score: number | null): string {
  return score === null ? "" : formatScore(score);
}

function scoreIn(text: string): number | null {
  const parsed = parseScore(text);
  return parsed.ok ? parsed.value : null;
}

function lookOf(score: number): string {
  return LEVEL_MAP[bandLevel(score)].className;
}
