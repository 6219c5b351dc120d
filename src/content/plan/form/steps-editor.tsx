import { memo, useCallback, useLayoutEffect, useRef } from "react";
import { stepsDurationSum } from "@/content/model/lesson-plan-draft";
import { cn } from "@/shell/controls/cn";
import type { TeachingStep } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { AttachmentList } from "./attachment-list";
import { changeAt, moveAt, removeAt } from "./list-changes";
import { NotesEditor } from "./notes-editor";
import { AddButton, Hint, ItemActions, NumberField, PartHeading, TextBlock, TextLine } from "./plan-fields";

interface StepsEditorProps {
  steps: readonly TeachingStep[];
  /** How long the session is to take, in minutes. */
  estimatedTime: number;
  onChange: (steps: TeachingStep[]) => void;
}

type StepsChange = (steps: readonly TeachingStep[]) => TeachingStep[];

/** The longest part of the form, so a letter typed elsewhere doesn't draw it again. */
export const StepsEditor = memo(function StepsEditor({ steps, estimatedTime, onChange }: StepsEditorProps) {
  const latest = useRef(steps);
  useLayoutEffect(() => {
    latest.current = steps;
  });
  const change = useCallback((changed: StepsChange) => onChange(changed(latest.current)), [onChange]);
  return (
    <>
      <DurationSummary steps={steps} estimatedTime={estimatedTime} />
      {steps.length === 0 && (
        <div>
          <PartHeading label="هیچ گامی ندارد" />
          <Hint>طرح درسِ بدون گام، سناریوی تدریس ندارد.</Hint>
        </div>
      )}
      {steps.length > 0 && (
        <ol className="grid gap-5 divide-y divide-line">
          {steps.map((step, place) => (
            <StepEditor
              // biome-ignore lint/suspicious/noArrayIndexKey: a step has nothing else of its own.
              key={place}
              step={step}
              place={place}
              count={steps.length}
              onChange={change}
            />
          ))}
        </ol>
      )}
      <AddButton
        onClick={() =>
          onChange([...steps, { duration: 5, title: "", description: "", notes: [], media: [] }])
        }
      >
        افزودن گام تازه
      </AddButton>
    </>
  );
});

function DurationSummary({ steps, estimatedTime }: Pick<StepsEditorProps, "steps" | "estimatedTime">) {
  const sum = stepsDurationSum(steps);
  const difference = toPersianDigits(Math.abs(sum - estimatedTime));
  return (
    <p
      role="status"
      className={cn(
        "font-semibold text-sm",
        sum === estimatedTime ? "text-success-foreground" : "text-warning-foreground",
      )}
    >
      مجموع زمان گام‌ها: {toPersianDigits(sum)} از {toPersianDigits(estimatedTime)} دقیقه
      {sum === estimatedTime && " ✓"}
      {sum > estimatedTime && ` — ${difference} دقیقه بیشتر`}
      {sum < estimatedTime && ` — ${difference} دقیقه کم`}
    </p>
  );
}

interface StepEditorProps {
  step: TeachingStep;
  place: number;
  count: number;
  onChange: (change: StepsChange) => void;
}

/** Gets no list of the steps, so that a letter in one of them doesn't draw the others again. */
const StepEditor = memo(function StepEditor({ step, place, count, onChange }: StepEditorProps) {
  const number = place + 1;
  const onPatch = (fields: Partial<TeachingStep>) => onChange((steps) => changeAt(steps, place, fields));
  return (
    <li className="grid gap-3 pb-5">
      <div className="flex items-center gap-2">
        <span className="avatar-chip rounded-full bg-accent text-accent-foreground">
          {toPersianDigits(number)}
        </span>
        <NumberField
          aria-label={`زمان گام ${number} به دقیقه`}
          value={step.duration}
          fallback={0}
          onChange={(duration) => onPatch({ duration })}
          className="w-16 px-2 text-center"
        />
        <span className="text-muted-foreground text-sm">دقیقه</span>
        <ItemActions
          up="جابه‌جایی گام به بالا"
          down="جابه‌جایی گام به پایین"
          remove={`حذف گام ${number}`}
          place={place}
          count={count}
          onMove={(direction) => onChange((steps) => moveAt(steps, place, direction))}
          onRemove={() => onChange((steps) => removeAt(steps, place))}
        />
      </div>
      <TextLine
        aria-label={`عنوان گام ${number}`}
        placeholder="عنوان گام — مثلاً: ایجاد انگیزه"
        value={step.title}
        onChange={(title) => onPatch({ title })}
        className="font-semibold"
      />
      <TextBlock
        rows={4}
        aria-label={`سناریوی گام ${number}`}
        placeholder="سناریوی تدریس — خطاب به خودت، دوم‌شخص"
        value={step.description}
        onChange={(description) => onPatch({ description })}
      />
      <NotesEditor
        label="نکات آموزشی این گام"
        addLabel="افزودن نکته به این گام"
        notes={step.notes}
        onChange={(notes) => onPatch({ notes })}
      />
      <AttachmentList label="پیوست‌های این گام" items={step.media} onChange={(media) => onPatch({ media })} />
    </li>
  );
});
