import { Calendar, X } from "lucide-react";
import { useId, useRef, useState } from "react";
import { getTodayString, gregorianToShamsiDisplay } from "@/store/rules/dates";
import { monthOf } from "@/store/rules/jalali-months";
import { Button } from "./button";
import { cn } from "./cn";
import { DatePickerCalendar } from "./date-picker-calendar";
import { FieldError, FieldLabel } from "./field";
import { fieldClass } from "./input";
import { ResponsiveSheet } from "./responsive-sheet";

interface PersianDatePickerProps {
  label?: string;
  /** YYYY-MM-DD, or "" for no date. */
  value: string;
  onChange: (value: string) => void;
  /** The earliest and the latest day that can be chosen. */
  min?: string;
  max?: string;
  error?: string;
  required?: boolean;
  placeholder?: string;
  /** Offers to take the date back. */
  isClearable?: boolean;
  /** Month and year can be picked from lists: for birthdates. */
  yearSelect?: boolean;
  /** Given, the caller decides whether the calendar is open. */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  /** Only the calendar, without a field. */
  calendarOnly?: boolean;
}

export function PersianDatePicker({
  label,
  value,
  onChange,
  min,
  max,
  error,
  required,
  placeholder = "انتخاب تاریخ",
  isClearable = value !== "",
  yearSelect = false,
  open,
  onOpenChange,
  calendarOnly = false,
}: PersianDatePickerProps) {
  const text = gregorianToShamsiDisplay(value);
  const [ownOpen, setOwnOpen] = useState(false);
  const isOpen = open ?? ownOpen;
  const [wasOpen, setWasOpen] = useState(isOpen);
  const [shown, setShown] = useState(() => monthOf(text ? value : getTodayString()));
  if (isOpen !== wasOpen) {
    setWasOpen(isOpen);
    if (isOpen && text) setShown(monthOf(value));
  }

  function request(next: boolean) {
    onOpenChange?.(next);
    if (open === undefined) setOwnOpen(next);
  }

  return (
    <>
      {!calendarOnly && (
        <DateField
          {...{ label, text, error, required, placeholder, isClearable }}
          onOpen={() => request(true)}
          onClear={() => onChange("")}
        />
      )}
      <ResponsiveSheet
        open={isOpen}
        onClose={() => request(false)}
        label={label ?? placeholder}
        maxWidthClass="max-w-sm"
        bodyClassName="p-0"
      >
        <DatePickerCalendar
          {...{ shown, value, min, max, yearSelect }}
          onTurn={setShown}
          onChoose={(date) => {
            onChange(date);
            request(false);
          }}
          onClose={() => request(false)}
        />
      </ResponsiveSheet>
    </>
  );
}

type DateFieldProps = Pick<
  PersianDatePickerProps,
  "label" | "error" | "required" | "placeholder" | "isClearable"
> & {
  /** The date in words, empty for none. */
  text: string;
  onOpen: () => void;
  onClear: () => void;
};

function DateField({
  label,
  text,
  error,
  required,
  placeholder,
  isClearable,
  onOpen,
  onClear,
}: DateFieldProps) {
  const id = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  return (
    <div className="grid gap-1.5">
      {label && (
        <FieldLabel id={`${id}-label`} htmlFor={id} required={required}>
          {label}
        </FieldLabel>
      )}
      <div className="relative">
        <button
          ref={trigger}
          id={id}
          type="button"
          aria-haspopup="dialog"
          aria-labelledby={label ? `${id}-label ${id}` : undefined}
          aria-describedby={error ? `${id}-error` : undefined}
          aria-invalid={error ? true : undefined}
          onClick={onOpen}
          className={cn(fieldClass, "press flex items-center gap-2.5", isClearable && "pe-12")}
        >
          <Calendar />
          <span className={cn(!text && "text-faint-foreground")}>{text || placeholder}</span>
        </button>
        {isClearable && (
          <Button
            variant="ghost"
            size="icon"
            aria-label="پاک کردن تاریخ"
            onClick={() => {
              onClear();
              trigger.current?.focus({ preventScroll: true });
            }}
            className="absolute inset-y-0 end-0.5 my-auto text-muted-foreground"
          >
            <X />
          </Button>
        )}
      </div>
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
    </div>
  );
}
