import { Check } from "lucide-react";
import { useId, useState } from "react";
import type { EndOfDayRow } from "@/lessons/end-of-day-rows";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { ActionError } from "@/shell/controls/field";
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
} from "@/shell/controls/sheet";
import { toPersianDigits } from "@/store/rules/digits";

interface EndOfDaySheetProps {
  rows: readonly EndOfDayRow[];
  open: boolean;
  isSubmitting: boolean;
  error: string | undefined;
  onConfirm: (subjectIds: string[]) => void;
  onClose: () => void;
}

/** Closes the day: what was taught and not yet recorded is ticked and recorded together. */
export function EndOfDaySheet({ rows, open, isSubmitting, error, onConfirm, onClose }: EndOfDaySheetProps) {
  const [tickedIds, setTickedIds] = useState<ReadonlySet<string>>(new Set());
  const [tickedRows, setTickedRows] = useState(rows);
  // Each opening brings rows of its own, and starts without ticks.
  if (tickedRows !== rows) {
    setTickedRows(rows);
    setTickedIds(new Set());
  }
  const close = () => isSubmitting || onClose();
  // Also while it records: with nothing to close, the phone's back button would leave the page.
  useSheetClose(open, close);

  const tickable = rows.filter((row) => row.kind === "tickable").map((row) => row.subjectId);
  const ticked = tickable.filter((id) => tickedIds.has(id));
  const areAllTicked = ticked.length === tickable.length;

  function toggle(subjectId: string) {
    const next = new Set(tickedIds);
    if (!next.delete(subjectId)) next.add(subjectId);
    setTickedIds(next);
  }

  return (
    <Sheet open={open} onOpenChange={(isOpen) => isOpen || close()}>
      <SheetContent side="bottom">
        <SheetHeader>
          <SheetTitle>اتمام امروز</SheetTitle>
          <SheetDescription>
            درس‌هایی را که امروز تدریس کرده‌ای تیک بزن — همه با یک ثبت؛ بدون تیک هم می‌توانی روز را بسته کنی.
          </SheetDescription>
        </SheetHeader>
        <ul className="rows flex-none">
          {rows.map((row) => (
            <Row
              key={row.subjectId}
              row={row}
              isTicked={tickedIds.has(row.subjectId)}
              isDisabled={isSubmitting}
              onToggle={() => toggle(row.subjectId)}
            />
          ))}
        </ul>
        <SheetFooter>
          {error && <ActionError>{error}</ActionError>}
          {tickable.length > 1 && (
            <Button
              variant="ghost"
              disabled={isSubmitting}
              onClick={() => setTickedIds(new Set(areAllTicked ? [] : tickable))}
            >
              {areAllTicked ? "برداشتن همه‌ی تیک‌ها" : "تیک همه"}
            </Button>
          )}
          <Button size="lg" busy={isSubmitting} onClick={() => onConfirm(ticked)}>
            {isSubmitting ? "در حال ثبت..." : ticked.length > 0 ? "ثبت و اتمام روز" : "اتمام روز"}
          </Button>
          <p className="text-center text-muted-foreground text-sm">
            {toPersianDigits(rows.length)} درس در برنامه‌ی امروز است
          </p>
        </SheetFooter>
      </SheetContent>
    </Sheet>
  );
}

interface RowProps {
  row: EndOfDayRow;
  isTicked: boolean;
  isDisabled: boolean;
  onToggle: () => void;
}

function Row({ row, isTicked, isDisabled, onToggle }: RowProps) {
  const { subjectName, kind, topicTitle, isMerged } = row;
  const box = useId();
  const name = (
    <span className="flex flex-wrap items-center gap-2 font-semibold">
      {subjectName}
      {isMerged && <span className="badge cat-sun">ادغام</span>}
    </span>
  );
  if (kind !== "tickable") {
    const state = kind === "recorded" ? "ثبت شده" : "محتوایی ندارد";
    return (
      <li aria-label={`${subjectName} — ${state}`} className="flex min-h-14 items-center gap-3 px-4 py-2">
        <span className="grid size-5.5 flex-none place-items-center text-success">
          {kind === "recorded" && <Check aria-hidden />}
        </span>
        <span className="grid min-w-0 flex-1">
          {name}
          <span className="text-muted-foreground text-sm">{state}</span>
        </span>
      </li>
    );
  }
  return (
    <li>
      <label
        htmlFor={box}
        className="flex min-h-14 cursor-pointer items-center gap-3 px-4 py-2 active:bg-muted"
      >
        <Checkbox
          id={box}
          aria-label={`تیک ${subjectName} — ${topicTitle ?? ""}`}
          checked={isTicked}
          disabled={isDisabled}
          onChange={onToggle}
        />
        <span className="grid min-w-0 flex-1">
          {name}
          <span className="wrap-anywhere text-muted-foreground text-sm">
            {toPersianDigits(topicTitle ?? "")}
          </span>
        </span>
      </label>
    </li>
  );
}
