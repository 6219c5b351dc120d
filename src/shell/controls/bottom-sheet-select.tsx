import { Check, ChevronDown } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { registerSheetClose } from "./back-button";
import { cn } from "./cn";
import { fieldClass } from "./input";
import { worksByKeys } from "./panel-keys";
import { Sheet, SheetContent, SheetHeader, SheetTitle } from "./sheet";

interface BottomSheetSelectProps<Value extends string | number> {
  options: readonly { label: string; value: Value }[];
  value: string | number | null | undefined;
  onChange: (value: Value) => void;
  placeholder?: string;
  title?: string;
  /** A first choice whose value is "". */
  noneOption?: "" extends Value ? { label: string } : never;
  /** Draws a trigger of the caller's own. */
  renderTrigger?: (open: () => void) => ReactNode;
}

export function BottomSheetSelect<Value extends string | number>({
  options,
  value,
  onChange,
  placeholder = "انتخاب کن",
  title,
  noneOption,
  renderTrigger,
}: BottomSheetSelectProps<Value>) {
  const [isOpen, setOpen] = useState(false);
  const openedByKeys = useRef(false);
  useEffect(() => (isOpen ? registerSheetClose(() => setOpen(false)) : undefined), [isOpen]);

  function open() {
    openedByKeys.current = worksByKeys();
    setOpen(true);
  }

  const chosen = options.find((option) => option.value === value)?.label;
  const choices = noneOption ? [{ label: noneOption.label, value: "" as Value }, ...options] : options;
  return (
    <>
      {renderTrigger ? (
        renderTrigger(open)
      ) : (
        <button
          type="button"
          aria-haspopup="dialog"
          aria-label={title && `${title}: ${chosen ?? placeholder}`}
          onClick={open}
          className={cn(fieldClass, "press flex items-center justify-between gap-2")}
        >
          <span className={cn("wrap-anywhere min-w-0", !chosen && "text-faint-foreground")}>
            {chosen ?? placeholder}
          </span>
          <ChevronDown size={18} className="text-muted-foreground" />
        </button>
      )}
      <Sheet open={isOpen} onOpenChange={setOpen}>
        <SheetContent
          side="bottom"
          onCloseAutoFocus={(event) => {
            if (!openedByKeys.current) event.preventDefault();
          }}
        >
          <div
            aria-hidden
            className="relative z-2 mx-auto mt-2 -mb-3 h-1 w-9 flex-none rounded-full bg-muted-pressed sm:hidden"
          />
          <SheetHeader className={cn("items-center pe-16.5", !title && "border-0")}>
            <SheetTitle className={cn("text-center", !title && "sr-only")}>{title ?? placeholder}</SheetTitle>
          </SheetHeader>
          <OptionList
            choices={choices}
            value={value}
            onChoose={(choice) => {
              onChange(choice);
              setOpen(false);
            }}
          />
        </SheetContent>
      </Sheet>
    </>
  );
}

interface OptionListProps<Value> {
  choices: readonly { label: string; value: Value }[];
  value: string | number | null | undefined;
  onChoose: (value: Value) => void;
}

function OptionList<Value extends string | number>({ choices, value, onChoose }: OptionListProps<Value>) {
  const list = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const marked = list.current?.querySelector<HTMLElement>("[aria-current]");
    if (list.current && marked) {
      list.current.scrollTop = marked.offsetTop - (list.current.clientHeight - marked.offsetHeight) / 2;
    }
  }, []);
  const start = Math.max(
    0,
    choices.findIndex((choice) => choice.value === value),
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys only move the focus among the buttons.
    <div
      ref={list}
      onKeyDown={moveByArrows}
      className="relative max-h-[55vh] overflow-y-auto overscroll-contain pt-1 pb-2"
    >
      {choices.map((choice, index) => {
        const isChosen = choice.value === value;
        return (
          <button
            key={choice.value}
            type="button"
            aria-current={isChosen || undefined}
            data-first-focus={index === start || undefined}
            onClick={() => onChoose(choice.value)}
            className={cn(
              "tall-13 wrap-anywhere flex w-full items-center justify-between gap-3 px-5 py-2 text-right -outline-offset-3 active:bg-muted",
              isChosen && "font-semibold text-primary-ink",
            )}
          >
            {choice.label}
            {isChosen && <Check strokeWidth={2.4} />}
          </button>
        );
      })}
    </div>
  );
}

function moveByArrows(event: KeyboardEvent<HTMLElement>) {
  const buttons = [...event.currentTarget.querySelectorAll("button")];
  const current = buttons.indexOf(event.target as HTMLButtonElement);
  const goals: Record<string, number> = {
    ArrowDown: current + 1,
    ArrowUp: current - 1,
    Home: 0,
    End: buttons.length - 1,
  };
  const goal = goals[event.key];
  if (goal === undefined) return;
  event.preventDefault();
  buttons[goal]?.focus();
}
