import { type Dispatch, type ReactNode, type SetStateAction, useId } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError, FieldError, FieldLabel } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import type { LessonContent } from "@/store/core/records";
import { getTodayString } from "@/store/rules/dates";
import type { HomeworkInput } from "../homework-service";
import { type HomeworkEntry, textOf, withLevel, withText } from "./homework-entry";
import { homeworkFault, homeworkFormSchema } from "./homework-form-schema";
import { HomeworkLevelChips } from "./homework-level-chips";

export interface HomeworkFormProps {
  entry: HomeworkEntry;
  onEntry: Dispatch<SetStateAction<HomeworkEntry>>;
  isSubmitting: boolean;
  /** Why the last attempt to store it failed. */
  error: string | undefined;
  onSubmit: (values: HomeworkInput, lessonContentId?: string) => void;
}

interface HomeworkFieldsProps extends HomeworkFormProps {
  /** The lesson that makes the suggestions. */
  topic?: LessonContent | null;
  dueDate: string;
  placeholder: string;
  datePlaceholder: string;
  submitLabel: string;
  /** Stands above the text. */
  children?: ReactNode;
}

/** What both forms ask for, and the button that hands it over once it is right. */
export function HomeworkFields({
  entry,
  onEntry,
  isSubmitting,
  error,
  onSubmit,
  topic,
  dueDate,
  placeholder,
  datePlaceholder,
  submitLabel,
  children,
}: HomeworkFieldsProps) {
  const id = useId();
  const text = textOf(entry, topic);
  const { subjectId, level } = entry;
  const fault = entry.isChecked ? homeworkFault("title", text) : undefined;

  function submit() {
    const values = { subjectId, title: text, dueDate, difficultyLevel: level };
    const { data, success } = homeworkFormSchema.safeParse(values);
    if (success) onSubmit(data, topic?.id);
    else onEntry({ ...entry, isChecked: true });
  }

  return (
    <form
      noValidate
      // Whoever works by keys comes here from the choice of the subject; a ring round all of it would tell nothing.
      className="grid grid-cols-1 gap-4 outline-none"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isSubmitting) submit();
      }}
    >
      <HomeworkLevelChips level={level} onLevel={(next) => onEntry(withLevel(entry, next, topic))} />
      {children}
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={id} required>
          متن تکلیف
        </FieldLabel>
        <textarea
          id={id}
          rows={4}
          placeholder={placeholder}
          aria-required
          aria-invalid={fault ? true : undefined}
          aria-describedby={fault ? `${id}-error` : undefined}
          className={cn(fieldClass, "field-sizing-content max-h-60 min-h-30 resize-none")}
          value={text}
          onChange={(event) => onEntry(withText(entry, event.target.value))}
        />
        {fault && <FieldError id={`${id}-error`}>{fault}</FieldError>}
      </div>
      <PersianDatePicker
        label="تاریخ تحویل"
        placeholder={datePlaceholder}
        min={getTodayString()}
        value={dueDate}
        onChange={(date) => onEntry({ ...entry, dueDate: date })}
      />
      <div className="sticky -bottom-4 -mx-4 -mb-4 grid gap-2 bg-sheet px-4 pt-2 pb-4">
        {error && <ActionError>{error}</ActionError>}
        <Button type="submit" size="lg" busy={isSubmitting}>
          {isSubmitting ? "در حال ثبت..." : submitLabel}
        </Button>
      </div>
    </form>
  );
}
