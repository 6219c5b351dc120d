import { Button } from "@/shell/controls/button";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import type { useSelection } from "./use-selection";

interface SelectionBarProps {
  selection: ReturnType<typeof useSelection>;
  shown: readonly Student[];
}

/** Takes the place of the bottom navigation while students are being selected. */
export function SelectionBar({ selection, shown }: SelectionBarProps) {
  const { ids, selected, isDeleting, toggleAll, stop, ask } = selection;
  const isAllSelected = shown.length > 0 && shown.every(({ id }) => ids.has(id));
  return (
    <section
      aria-label="انتخاب برای حذف"
      data-over-nav
      className="fixed inset-x-0 bottom-0 z-45 border-line border-t bg-sheet shadow-sheet lg:start-[16rem] xl:start-[18rem]"
    >
      <div className="mx-auto grid max-w-[1120px] gap-2 px-4 pt-3 pb-[calc(0.75rem+env(safe-area-inset-bottom))]">
        <div className="flex items-center justify-between gap-3">
          <p role="status" className="font-semibold">
            {toPersianDigits(selected.length)} نفر انتخاب شده
          </p>
          <Button
            variant="ghost"
            size="sm"
            disabled={shown.length === 0}
            onClick={() => toggleAll(shown, isAllSelected)}
          >
            {isAllSelected ? "هیچ" : "انتخاب همه"}
          </Button>
        </div>
        <div className="grid grid-cols-2 gap-2">
          <Button variant="secondary" onClick={stop}>
            انصراف
          </Button>
          <Button variant="destructive" disabled={selected.length === 0 || isDeleting} onClick={ask}>
            حذف
          </Button>
        </div>
      </div>
    </section>
  );
}
