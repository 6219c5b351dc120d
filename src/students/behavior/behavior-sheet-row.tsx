import { Check, ThumbsDown, ThumbsUp } from "lucide-react";
import { useRef } from "react";
import type { BehaviorKind } from "@/roster/behavior-service";
import { StudentAvatar } from "@/roster/student-avatar";
import { cn } from "@/shell/controls/cn";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import type { Totals } from "./use-behavior-sheet";

interface BehaviorSheetRowProps {
  student: Student;
  displayNumber: string;
  totals: Totals | undefined;
  /** The kind of the point that was just given. */
  marked: BehaviorKind | undefined;
  /** With a chosen reason the name itself gives the point. */
  onName: (() => void) | undefined;
  onPoint: (kind: BehaviorKind) => void;
}

export function BehaviorSheetRow({
  student,
  displayNumber,
  totals,
  marked,
  onName,
  onPoint,
}: BehaviorSheetRowProps) {
  const name = fullNameOf(student);
  const row = useRef<HTMLLIElement>(null);
  /** The pressed button makes way for the word that it worked. Without its focus the keyboard would begin at the top again. */
  const holdFocus = () => row.current?.focus({ preventScroll: true });
  const give = (kind: BehaviorKind) => {
    holdFocus();
    onPoint(kind);
  };
  const identity = (
    <>
      <StudentAvatar size="sm" displayNumber={displayNumber} />
      <span className="wrap-anywhere line-clamp-2 min-w-0 font-semibold leading-snug">{name}</span>
    </>
  );
  const identityClass = "flex min-h-14 min-w-0 items-center gap-3 text-start";
  return (
    <li ref={row} tabIndex={-1} className="-outline-offset-3 flex items-center gap-2">
      {onName && !marked ? (
        <button
          type="button"
          aria-label={`ثبت برای ${name}`}
          onClick={() => {
            holdFocus();
            onName();
          }}
          className={cn("press", identityClass)}
        >
          {identity}
        </button>
      ) : (
        <div className={identityClass}>{identity}</div>
      )}
      <span className="flex flex-1 gap-1.5 font-semibold text-sm">
        {totals && totals.positive > 0 && (
          <Total className="text-success-foreground" count={totals.positive} sign="+" label="امتیاز مثبت" />
        )}
        {totals && totals.negative > 0 && (
          <Total
            className="text-destructive-foreground"
            count={totals.negative}
            sign="−"
            label="امتیاز منفی"
          />
        )}
      </span>
      {marked ? (
        <span
          role="status"
          className={cn(
            "flex min-h-11 min-w-24 items-center justify-center gap-1.5 rounded-full font-bold text-sm",
            marked === "positive" ? "bg-success text-on-success" : "bg-destructive text-on-destructive",
          )}
        >
          <Check aria-hidden className="size-4" />
          ثبت شد
        </span>
      ) : (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend, and the name stands here already.
        <span role="group" aria-label={name} className="flex gap-1.5">
          <PointButton kind="positive" onPoint={give} />
          <PointButton kind="negative" onPoint={give} />
        </span>
      )}
    </li>
  );
}

function Total(props: { count: number; sign: string; label: string; className: string }) {
  const count = toPersianDigits(props.count);
  return (
    <span role="img" aria-label={`${count} ${props.label}`} className={props.className}>
      {count}
      {props.sign}
    </span>
  );
}

function PointButton({ kind, onPoint }: { kind: BehaviorKind; onPoint: (kind: BehaviorKind) => void }) {
  const isPositive = kind === "positive";
  const Icon = isPositive ? ThumbsUp : ThumbsDown;
  return (
    <button
      type="button"
      aria-label={isPositive ? "امتیاز مثبت" : "امتیاز منفی"}
      onClick={() => onPoint(kind)}
      className={cn(
        "press grid size-11 place-items-center rounded-md bg-muted active:bg-muted-pressed",
        isPositive ? "text-success-foreground" : "text-destructive-foreground",
      )}
    >
      <Icon aria-hidden />
    </button>
  );
}
