import { useId } from "react";
import { Checkbox } from "@/shell/controls/checkbox";
import { cn } from "@/shell/controls/cn";
import { SelectNative } from "@/shell/controls/select-native";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import type { RepairPreviewRow } from "./school-repair";

interface RepairRowViewProps {
  row: RepairPreviewRow;
  olds: readonly Student[];
  /** The teacher's own row; undefined leaves the two apart. */
  choice: string | undefined;
  disabled: boolean;
  onChoose: (oldId: string | null) => void;
}

/** A student who may stand twice in the class, and with whom. */
export function RepairRowView({ row, olds, choice, disabled, onChoose }: RepairRowViewProps) {
  const id = useId();
  const { duplicate, candidates, suggested, codeMismatch, historyTotal } = row;
  const name = fullNameOf(duplicate).trim();
  const own = olds.find(({ id }) => id === suggested);
  const details = (
    <>
      {codeMismatch && <span className="text-destructive-foreground text-xs">کد ملی یکی نیست، بررسی کن</span>}
      <span className="text-muted-foreground text-xs">
        {historyTotal
          ? `${toPersianDigits(historyTotal)} ثبت روی ردیف تکراری؛ به ردیف تو می‌رود`
          : "روی ردیف تکراری چیزی ثبت نشده"}
      </span>
    </>
  );
  if (suggested && own) {
    return (
      <li>
        <label htmlFor={id} className="flex cursor-pointer items-center gap-3 px-3.5 py-2.5">
          <Checkbox
            id={id}
            aria-label={name}
            checked={choice === suggested}
            disabled={disabled}
            onChange={(event) => onChoose(event.target.checked ? suggested : null)}
          />
          <span className="grid min-w-0 flex-1">
            <span className="font-semibold">{name}</span>
            <span className="text-muted-foreground text-xs">{`ردیف تو: ${fullNameOf(own)}`}</span>
            {details}
          </span>
          <MethodBadge {...row} />
        </label>
      </li>
    );
  }
  return (
    <li className="grid gap-2 px-3.5 py-2.5">
      <div className="flex items-center gap-3">
        <span className="grid min-w-0 flex-1">
          <span className="font-semibold">{name}</span>
          {details}
        </span>
        <MethodBadge {...row} />
      </div>
      <SelectNative
        aria-label={`جفت ${name}`}
        value={choice ?? ""}
        disabled={disabled}
        onChange={(event) => onChoose(event.target.value || null)}
      >
        <option value="">جدا بماند</option>
        {olds
          .filter(({ id }) => candidates.includes(id))
          .map((student) => (
            <option key={student.id} value={student.id}>
              {fullNameOf(student)}
            </option>
          ))}
      </SelectNative>
    </li>
  );
}

function MethodBadge({ method, codeMismatch }: Pick<RepairPreviewRow, "method" | "codeMismatch">) {
  if (method === "code") return <span className="badge badge-success">کد ملی</span>;
  const text = method === "name" ? "نام" : "چند گزینه";
  return <span className={cn("badge", codeMismatch ? "badge-destructive" : "badge-warning")}>{text}</span>;
}
