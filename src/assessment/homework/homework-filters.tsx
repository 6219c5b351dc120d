import { LayoutList, List } from "lucide-react";
import type { ListedSubject } from "./use-homework-list";

interface ViewSwitchProps {
  isGrouped: boolean;
  onGrouped: (isGrouped: boolean) => void;
}

const VIEWS = [
  { isGrouped: false, label: "نمایش لیست", Icon: List },
  { isGrouped: true, label: "نمایش بر اساس درس", Icon: LayoutList },
];

export function ViewSwitch({ isGrouped, onGrouped }: ViewSwitchProps) {
  return (
    <div className="segments auto-cols-[2.75rem]">
      {VIEWS.map(({ label, Icon, ...view }) => (
        <button
          key={label}
          type="button"
          aria-label={label}
          title={label}
          aria-pressed={view.isGrouped === isGrouped}
          onClick={() => onGrouped(view.isGrouped)}
          className="press"
        >
          <Icon aria-hidden />
        </button>
      ))}
    </div>
  );
}

interface SubjectFilterProps {
  subjects: readonly ListedSubject[];
  chosenId: string | undefined;
  onChoose: (id: string | undefined) => void;
}

/** A strip to the edge of the screen. A second tap on the chosen subject lifts the filter. */
export function SubjectFilter({ subjects, chosenId, onChoose }: SubjectFilterProps) {
  const chips = [{ id: undefined, name: "همه" }, ...subjects];
  return (
    <fieldset aria-label="درس" className="col-span-full min-w-0">
      <div className="chip-row px-(--gutter) py-1">
        {chips.map(({ id, name }) => (
          <button
            key={id ?? ""}
            type="button"
            aria-pressed={id === chosenId}
            onClick={() => onChoose(id === chosenId ? undefined : id)}
            className="chip press touch-area flex-none"
          >
            {name}
          </button>
        ))}
      </div>
    </fieldset>
  );
}
