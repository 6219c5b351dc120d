import { type ReactNode, useId } from "react";
import { SECTION_MONTH_NAMES } from "@/content/model/academic-section-name";
import { DIFFICULTY_LABEL } from "@/content/model/plan-labels";
import { Checkbox } from "@/shell/controls/checkbox";
import { Input } from "@/shell/controls/input";
import { SelectNative } from "@/shell/controls/select-native";
import type { SessionContent } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import type { LessonPlanFormProps } from "./lesson-plan-form";
import { ChoiceSelect, Hint, NumberField, PlanField, parseFormInt, TextBlock } from "./plan-fields";

const DIFFICULTIES: readonly SessionContent["difficulty"][] = ["easy", "medium", "hard"];

/** What the session is about, where it stands in the book and the year, and how long it takes. */
export function SessionFactsEditor({ draft, onPatch }: LessonPlanFormProps) {
  const numberField = (field: "pageStart" | "pageEnd" | "chapterNumber", label: string, hint?: string) => (
    <PlanField label={label} hint={hint}>
      {(names) => (
        <NumberField
          {...names}
          value={draft[field]}
          fallback={0}
          hidesZero={field !== "chapterNumber"}
          onChange={(value) => onPatch({ [field]: value })}
        />
      )}
    </PlanField>
  );
  return (
    <>
      <PlanField label="عنوان مبحث">
        {(names) => (
          <TextBlock
            {...names}
            rows={2}
            placeholder="عنوانی که در فهرست مباحث می‌بینی"
            value={draft.topic}
            onChange={(topic) => onPatch({ topic })}
          />
        )}
      </PlanField>
      <PlanField label="بخش سال تحصیلی" hint="محتوا ماه‌به‌ماه و با همین بخش‌ها دانلود می‌شود، نه با فصل‌های کتاب">
        {(names) => (
          <SelectNative
            {...names}
            value={draft.section ?? 1}
            onChange={(event) => onPatch({ section: parseFormInt(event.target.value, 1) })}
          >
            {Object.entries(SECTION_MONTH_NAMES).map(([section, month]) => (
              <option key={section} value={section}>
                بخش {toPersianDigits(section)} — {month}
              </option>
            ))}
          </SelectNative>
        )}
      </PlanField>
      <div className="grid grid-cols-2 gap-3">
        {numberField("pageStart", "صفحه‌ی شروع")}
        {numberField("pageEnd", "صفحه‌ی پایان")}
        {numberField("chapterNumber", "شماره‌ی فصل", "صفر = پیش از فصل ۱")}
        <PlanField label="زمان جلسه (دقیقه)" hint="مبنای هشدارِ جمع گام‌ها">
          {(names) => (
            <NumberField
              {...names}
              aria-label="زمان جلسه به دقیقه"
              value={draft.estimatedTime}
              fallback={45}
              onChange={(estimatedTime) => onPatch({ estimatedTime })}
            />
          )}
        </PlanField>
      </div>
      <PlanField label="سطح دشواری">
        {(names) => (
          <ChoiceSelect
            {...names}
            choices={DIFFICULTIES}
            labels={DIFFICULTY_LABEL}
            value={draft.difficulty}
            onChange={(difficulty) => onPatch({ difficulty })}
          />
        )}
      </PlanField>
      <CheckRow
        label="آخرین جلسه‌ی فصل"
        hint="نشانه‌ی زمان آزمون مداد کاغذی — فقط برای آخرین جلسه"
        isChecked={draft.isChapterEnd}
        onChange={(isChapterEnd) => onPatch({ isChapterEnd })}
      />
      <CheckRow
        label="گره‌خورده به مناسبت یا بازه‌ی زمانی"
        hint="در برنامه‌ی سالانه آزادانه جابه‌جا نمی‌شود"
        isChecked={draft.isCalendarBound}
        onChange={(isCalendarBound) =>
          onPatch({ isCalendarBound, ...(!isCalendarBound && { calendarNote: "" }) })
        }
      />
      {draft.isCalendarBound && (
        <PlanField label="برچسب مناسبت">
          {(names) => (
            <Input
              {...names}
              autoComplete="off"
              placeholder="مثلاً: دهه‌ی فجر"
              value={draft.calendarNote}
              onChange={(event) => onPatch({ calendarNote: event.target.value })}
            />
          )}
        </PlanField>
      )}
    </>
  );
}

interface CheckRowProps {
  label: string;
  hint: string;
  isChecked: boolean;
  onChange: (isChecked: boolean) => void;
}

function CheckRow({ label, hint, isChecked, onChange }: CheckRowProps): ReactNode {
  const id = useId();
  return (
    <div className="flex items-start gap-3">
      <Checkbox
        id={id}
        aria-describedby={`${id}-hint`}
        checked={isChecked}
        onChange={(event) => onChange(event.target.checked)}
        className="mt-0.5"
      />
      <div>
        <label htmlFor={id} className="font-semibold text-sm">
          {label}
        </label>
        <Hint id={`${id}-hint`}>{hint}</Hint>
      </div>
    </div>
  );
}
