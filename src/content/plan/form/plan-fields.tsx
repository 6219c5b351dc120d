import { ArrowDown, ArrowUp, Plus, Trash2 } from "lucide-react";
import { type ComponentProps, type ReactNode, useId, useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { FieldLabel, labelClass } from "@/shell/controls/field";
import { fieldClass, Input } from "@/shell/controls/input";
import { rewriteField } from "@/shell/controls/rewrite-field";
import { SelectNative } from "@/shell/controls/select-native";
import { toLatinDigits, toPersianDigits } from "@/store/rules/digits";

interface PlanFieldProps {
  label: string;
  hint?: string | undefined;
  children: (names: { id: string; "aria-describedby": string | undefined }) => ReactNode;
}

/** A control under its label and what explains it. */
export function PlanField({ label, hint, children }: PlanFieldProps) {
  const id = useId();
  const hintId = hint && `${id}-hint`;
  return (
    <div className="grid content-start gap-1.5">
      <div>
        <FieldLabel htmlFor={id}>{label}</FieldLabel>
        {hint && <Hint id={hintId}>{hint}</Hint>}
      </div>
      {children({ id, "aria-describedby": hintId })}
    </div>
  );
}

export function Hint({ id, children }: { id?: string | undefined; children: ReactNode }) {
  return (
    <p id={id} className="text-muted-foreground text-xs">
      {children}
    </p>
  );
}

/** Names a part that has several controls. */
export function PartHeading({ label, hint }: { label: string; hint?: string | undefined }) {
  return (
    <div>
      <h3 className={labelClass}>{label}</h3>
      {hint && <Hint>{hint}</Hint>}
    </div>
  );
}

interface TextBlockProps extends Omit<ComponentProps<"textarea">, "onChange"> {
  rows: number;
  value: string;
  onChange: (text: string, field: HTMLTextAreaElement) => void;
}

/** Grows with its text, so that a long one is never read through a slit. */
export function TextBlock({ rows, onChange, className, ...rest }: TextBlockProps) {
  return (
    <textarea
      {...rest}
      rows={rows}
      onChange={({ target }) => onChange(target.value, target)}
      style={{ minHeight: `calc(${rows}lh + 1.125rem)` }}
      className={cn(fieldClass, "field-sizing-content resize-none leading-relaxed", className)}
    />
  );
}

/** One line of text. A sentence too long for the screen goes on below instead of out of sight. */
export function TextLine({ onChange, ...rest }: Omit<TextBlockProps, "rows">) {
  return (
    <TextBlock
      {...rest}
      rows={1}
      onChange={(_, field) => {
        rewriteField(field, (text) => text.replace(/\s*\n\s*/g, " "));
        onChange(field.value, field);
      }}
    />
  );
}

/** The whole number at the start of what was typed; nothing in a plan is below 0. */
export function parseFormInt(text: string, fallback: number): number {
  const number = Number.parseInt(toLatinDigits(text), 10);
  return Number.isNaN(number) ? fallback : Math.max(number, 0);
}

interface NumberFieldProps extends Omit<ComponentProps<"input">, "value" | "onChange"> {
  value: number;
  /** Written while the field holds no number. */
  fallback: number;
  /** 0 then means that the number isn't known, and the field is empty. */
  hidesZero?: boolean;
  onChange: (value: number) => void;
}

/** A text field, because the browser's number field knows no Persian digits. What is typed stays until the field is left. */
export function NumberField({ value, fallback, hidesZero, onChange, ...rest }: NumberFieldProps) {
  const [typed, setTyped] = useState<string>();
  return (
    <Input
      {...rest}
      type="text"
      inputMode="numeric"
      autoComplete="off"
      value={typed ?? (hidesZero && value === 0 ? "" : toPersianDigits(value))}
      onChange={(event) => {
        setTyped(event.target.value);
        onChange(parseFormInt(event.target.value, fallback));
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}

interface ChoiceSelectProps<Value extends string>
  extends Omit<ComponentProps<"select">, "value" | "onChange" | "children"> {
  choices: readonly Value[];
  labels: Readonly<Record<Value, string>>;
  value: Value;
  onChange: (value: Value) => void;
}

export function ChoiceSelect<Value extends string>({
  choices,
  labels,
  onChange,
  ...rest
}: ChoiceSelectProps<Value>) {
  return (
    <SelectNative
      {...rest}
      onChange={(event) => {
        const chosen = choices.find((choice) => choice === event.target.value);
        if (chosen) onChange(chosen);
      }}
    >
      {choices.map((choice) => (
        <option key={choice} value={choice}>
          {labels[choice]}
        </option>
      ))}
    </SelectNative>
  );
}

export function AddButton({ children, onClick }: { children: ReactNode; onClick: () => void }) {
  return (
    <Button
      variant="outline"
      size="sm"
      onClick={onClick}
      className="justify-self-start border-dashed [&>.lucide]:size-4"
    >
      <Plus />
      {children}
    </Button>
  );
}

interface ItemActionsProps {
  up?: string;
  down?: string;
  remove: string;
  place: number;
  count: number;
  onMove?: (step: -1 | 1) => void;
  onRemove: () => void;
}

/** Moves an item of a list or takes it out. */
export function ItemActions({ up, down, remove, place, count, onMove, onRemove }: ItemActionsProps) {
  const buttons = [
    { label: up, Icon: ArrowUp, isDisabled: place === 0, onClick: () => onMove?.(-1) },
    { label: down, Icon: ArrowDown, isDisabled: place === count - 1, onClick: () => onMove?.(1) },
    { label: remove, Icon: Trash2, isDisabled: false, onClick: onRemove },
  ];
  return (
    <div className="-me-2.5 ms-auto flex flex-none">
      {buttons.map(
        ({ label, Icon, isDisabled, onClick }) =>
          label && (
            <Button
              key={label}
              variant="ghost"
              size="icon"
              aria-label={label}
              title={label}
              disabled={isDisabled}
              onClick={onClick}
              className="text-muted-foreground"
            >
              <Icon />
            </Button>
          ),
      )}
    </div>
  );
}
