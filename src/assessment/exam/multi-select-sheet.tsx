import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { TickBox } from "@/shell/controls/tick-box";
import { toPersianDigits } from "@/store/rules/digits";

interface MultiSelectSheetProps<Value extends string | number> {
  open: boolean;
  onClose: () => void;
  title: string;
  hint: string;
  options: readonly { value: Value; label: string }[];
  selected: readonly Value[];
  /** Every tap counts at once. */
  onToggle: (value: Value) => void;
}

export function MultiSelectSheet<Value extends string | number>({
  open,
  onClose,
  title,
  hint,
  options,
  selected,
  onToggle,
}: MultiSelectSheetProps<Value>) {
  const others = options.map(({ value }) => value).filter((value) => !selected.includes(value));
  return (
    <ResponsiveSheet open={open} onClose={onClose} title={title} bodyClassName="flex flex-col gap-3">
      <div className="flex min-h-10 flex-wrap items-center gap-2">
        <p role="status" className="flex-1 text-muted-foreground text-sm">
          {selected.length ? `${toPersianDigits(selected.length)} مورد انتخاب شده` : "هیچ موردی انتخاب نشده"}
        </p>
        {selected.length > 0 && (
          <Button variant="secondary" size="xs" onClick={() => selected.forEach(onToggle)}>
            پاک کردن همه
          </Button>
        )}
        {others.length > 0 && (
          <Button variant="quiet" size="xs" onClick={() => others.forEach(onToggle)}>
            انتخاب همه
          </Button>
        )}
      </div>
      <ul className="grid gap-2">
        {options.map(({ value, label }) => {
          const isChosen = selected.includes(value);
          return (
            <li key={value}>
              <button
                type="button"
                aria-pressed={isChosen}
                onClick={() => onToggle(value)}
                className="option press flex min-h-12 w-full items-center gap-3 px-3.5 py-2 text-start"
              >
                <TickBox isTicked={isChosen} />
                <span className="wrap-anywhere min-w-0 flex-1">{label}</span>
              </button>
            </li>
          );
        })}
      </ul>
      <p className="text-muted-foreground text-sm">{hint}</p>
      <div className="sticky -bottom-4 -mb-4 bg-sheet py-3">
        <Button className="w-full" onClick={onClose}>
          تأیید
        </Button>
      </div>
    </ResponsiveSheet>
  );
}
