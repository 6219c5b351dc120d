import { PenLine, Plus, X } from "lucide-react";
import type { ReactNode } from "react";
import type { BehaviorKind } from "@/roster/behavior-service";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { Input } from "@/shell/controls/input";
import type { BehaviorReason } from "@/store/core/records";
import { ReasonIcon } from "./reason-icon";
import { CUSTOM_REASON } from "./use-chosen-reasons";

interface ReasonStripProps {
  kind: BehaviorKind;
  reasons: readonly BehaviorReason[];
  selected: string | undefined;
  customText: string;
  onToggle: (id: string) => void;
  onCustomText: (text: string) => void;
  onDropCustom: () => void;
  onAdd: () => void;
}

/** The ready reasons of one kind, one that is written on the spot, and the way to a new one. */
export function ReasonStrip(props: ReasonStripProps) {
  const { kind, reasons, selected, customText, onToggle, onCustomText, onDropCustom, onAdd } = props;
  return (
    <>
      <fieldset aria-label={kind === "positive" ? "دلیل‌های مثبت" : "دلیل‌های منفی"} className="-mx-4 min-w-0">
        <div className="chip-row px-4 py-1">
          {reasons.map(({ id, label, icon }) => (
            <ReasonChip key={id} kind={kind} isChosen={id === selected} onPress={() => onToggle(id)}>
              <ReasonIcon icon={icon} />
              {label}
            </ReasonChip>
          ))}
          <ReasonChip
            kind={kind}
            isChosen={selected === CUSTOM_REASON}
            onPress={() => onToggle(CUSTOM_REASON)}
          >
            <PenLine aria-hidden className="size-4.5" />
            دلیل دیگر…
          </ReasonChip>
          <button
            type="button"
            onClick={onAdd}
            className="chip press touch-area flex-none border-control-line border-dashed bg-transparent"
          >
            <Plus aria-hidden className="size-4.5" />
            افزودن دلیل
          </button>
        </div>
      </fieldset>
      {selected === CUSTOM_REASON && (
        <div className="flex gap-2">
          <Input
            autoFocus
            aria-label="علت امتیاز"
            placeholder="دلیل را بنویس"
            maxLength={120}
            value={customText}
            onChange={(event) => onCustomText(event.target.value)}
          />
          <Button variant="ghost" size="icon" aria-label="رد کردن علت" onClick={onDropCustom}>
            <X />
          </Button>
        </div>
      )}
    </>
  );
}

interface ReasonChipProps {
  kind: BehaviorKind;
  isChosen: boolean;
  onPress: () => void;
  children: ReactNode;
}

function ReasonChip({ kind, isChosen, onPress, children }: ReasonChipProps) {
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onPress}
      className={cn(
        "chip press touch-area flex-none",
        kind === "positive" ? "chosen-success" : "chosen-destructive",
      )}
    >
      {children}
    </button>
  );
}
