import type { ReactNode } from "react";
import { Button } from "./button";
import { markRoot } from "./root-marks";

const mark = () => markRoot("data-over-nav");

interface SelectionBarProps {
  /** What the selection is for. */
  label: string;
  /** How many are selected, in words. */
  summary: string;
  isAllSelected: boolean;
  /** There is nothing to select. */
  isEmpty: boolean;
  onToggleAll: () => void;
  onStop: () => void;
  /** The button for what is done with the selected. */
  children: ReactNode;
}

/** Takes the place of the bottom navigation while things are being selected. */
export function SelectionBar(props: SelectionBarProps) {
  const { label, summary, isAllSelected, isEmpty, onToggleAll, onStop, children } = props;
  return (
    <section
      aria-label={label}
      ref={mark}
      data-selection-bar
      className="fixed inset-x-0 bottom-0 z-45 border-line border-t bg-sheet shadow-sheet lg:start-[16rem] xl:start-[18rem]"
    >
      <div className="mx-auto grid max-w-[1120px] gap-2 px-4 pt-3 pb-[calc(0.75rem+env(safe-area-inset-bottom))]">
        <div className="flex items-center justify-between gap-3">
          <p role="status" className="font-semibold">
            {summary}
          </p>
          <Button variant="ghost" size="sm" disabled={isEmpty} onClick={onToggleAll}>
            {isAllSelected ? "هیچ" : "انتخاب همه"}
          </Button>
        </div>
        <div className="grid grid-cols-2 gap-2">
          <Button variant="secondary" onClick={onStop}>
            انصراف
          </Button>
          {children}
        </div>
      </div>
    </section>
  );
}
