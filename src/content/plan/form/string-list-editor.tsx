import { X } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { removeAt } from "./list-changes";
import { AddButton, PartHeading, TextLine } from "./plan-fields";

interface StringListEditorProps {
  label: string;
  hint: string;
  items: readonly string[];
  placeholder?: string;
  addLabel: string;
  onChange: (items: string[]) => void;
}

export function StringListEditor({
  label,
  hint,
  items,
  placeholder,
  addLabel,
  onChange,
}: StringListEditorProps) {
  const rows = items.length ? items : [""];
  return (
    <div className="grid gap-2">
      <PartHeading label={label} hint={hint} />
      {rows.map((item, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the texts change while they are typed.
        <div key={place} className="flex items-center gap-1">
          <TextLine
            aria-label={`${label} — ردیف ${place + 1}`}
            placeholder={placeholder}
            value={item}
            onChange={(text) => onChange(rows.map((row, index) => (index === place ? text : row)))}
          />
          {rows.length > 1 && (
            <Button
              variant="ghost"
              size="icon"
              aria-label="حذف این ردیف"
              title="حذف این ردیف"
              onClick={() => onChange(removeAt(rows, place))}
              className="-me-2.5 flex-none text-muted-foreground"
            >
              <X />
            </Button>
          )}
        </div>
      ))}
      <AddButton onClick={() => onChange([...items, ""])}>{addLabel}</AddButton>
    </div>
  );
}
