import { useState } from "react";
import type { BehaviorKind } from "@/roster/behavior-service";
import type { BehaviorReasonLists } from "@/store/core/records";

/** In place of a reason's id: the teacher writes one for this moment. */
export const CUSTOM_REASON = "__custom__";

interface Choice {
  /** The id of a ready reason or `CUSTOM_REASON`. */
  selected?: string;
  customText: string;
}

const NONE: Record<BehaviorKind, Choice> = { positive: { customText: "" }, negative: { customText: "" } };

/** Each kind of point keeps a reason of its own while the teacher goes from one to the other. */
export function useChosenReasons(lists: BehaviorReasonLists) {
  const [kind, setKind] = useState<BehaviorKind>("positive");
  const [choices, setChoices] = useState(NONE);
  const choice = choices[kind];
  const change = (fields: Partial<Choice>) =>
    setChoices((current) => ({ ...current, [kind]: { ...current[kind], ...fields } }));

  return {
    kind,
    setKind,
    ...choice,
    reasonOf(each: BehaviorKind): string | undefined {
      const { selected, customText } = choices[each];
      if (selected === CUSTOM_REASON) return customText.trim() || undefined;
      return lists[each].find(({ id }) => id === selected)?.label;
    },
    toggle: (id: string) => change({ selected: choice.selected === id ? undefined : id }),
    writeCustom: (customText: string) => change({ customText }),
    dropCustom: () => change({ customText: "", selected: undefined }),
    /** A reason that is no longer in its list can't stay chosen. */
    keepListed(next: BehaviorReasonLists) {
      const keep = (each: BehaviorKind): Choice => {
        const { selected, customText } = choices[each];
        const isListed = selected === CUSTOM_REASON || next[each].some(({ id }) => id === selected);
        return isListed ? choices[each] : { customText };
      };
      setChoices({ positive: keep("positive"), negative: keep("negative") });
    },
    reset() {
      setKind("positive");
      setChoices(NONE);
    },
  };
}
