import { ChevronDown, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { labelClass } from "@/shell/controls/field";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import { useToday } from "@/shell/use-today";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits } from "@/store/rules/digits";
import { SubjectChips } from "../subject-chips";
import {
  chaptersText,
  chosenTopics,
  EXTRA_TYPE_LABELS,
  type ExtraType,
  pagesText,
  topicLabel,
} from "./exam-scope";
import { MultiSelectSheet } from "./multi-select-sheet";
import { PersianNumberInput } from "./persian-number-input";
import type { useExamEntry } from "./use-exam-entry";

const EXTRA_TYPES: readonly ExtraType[] = ["dictation", "essay"];
const TOPICS_NAMED = 3;

type ExamEntry = ReturnType<typeof useExamEntry>;

/** What the exam is about, and when it was. */
export function ExamScopeCard({ entry }: { entry: ExamEntry }) {
  const { subjects, subject, activityKind, scope } = entry;
  const today = useToday();
  return (
    <section className="card grid gap-3 p-4">
      <SubjectChips subjects={subjects} chosenId={subject?.id} onChoose={entry.setSelectedSubjectId} />
      {entry.lessonsError && <ErrorBanner>{entry.lessonsError}</ErrorBanner>}
      {activityKind ? (
        <ToggleChips
          label={`${activityKind.chipLabel} این ارزشیابی را انتخاب کن`}
          options={Object.keys(activityKind.activities).map((name) => ({ value: name, label: name }))}
          chosen={scope.activities}
          onToggle={entry.toggleActivity}
        />
      ) : (
        subject && <BookPart key={subject.id} entry={entry} />
      )}
      {subject?.name === "فارسی" && (
        <ToggleChips
          label="یا نوع آزمون را انتخاب کن"
          options={EXTRA_TYPES.map((type) => ({ value: type, label: EXTRA_TYPE_LABELS[type] }))}
          chosen={scope.extraTypes}
          onToggle={entry.toggleExtraType}
        />
      )}
      <PersianDatePicker
        label="تاریخ ارزشیابی"
        placeholder="تاریخ را انتخاب کن"
        max={today}
        value={entry.date}
        // Without a date it is today's exam, also where her marks have held an earlier day over night.
        onChange={(date) => entry.setDate(date || today)}
        isClearable={entry.date !== today}
      />
    </section>
  );
}

/** Chapters, topics and pages. */
function BookPart({ entry }: { entry: ExamEntry }) {
  const { scope, availableChapters, availableTopics, toggleChapter, toggleTopic, setPages } = entry;
  const [sheet, setSheet] = useState<"chapters" | "topics">();
  const [hasPageFields, setHasPageFields] = useState(false);
  const close = () => setSheet(undefined);
  const topics = chosenTopics(scope, availableTopics);
  const pages = pagesText(scope);
  return (
    <div className="grid gap-2">
      {availableChapters.length > 0 && <p className="text-muted-foreground text-sm">همه گزینه‌ها اختیاری</p>}
      <div className="flex flex-wrap items-center gap-2">
        {availableChapters.length > 0 && (
          <PickerButton onClick={() => setSheet("chapters")}>
            {scope.chapters.length
              ? `${toPersianDigits(scope.chapters.length)} فصل انتخاب شده`
              : "انتخاب فصل"}
          </PickerButton>
        )}
        {availableTopics.length > 0 && (
          <PickerButton onClick={() => setSheet("topics")}>
            {topics.length ? `${toPersianDigits(topics.length)} مبحث انتخاب شده` : "همه‌ی مبحث‌های فصل"}
          </PickerButton>
        )}
        <Button
          variant="secondary"
          size="sm"
          aria-expanded={hasPageFields}
          onClick={() => setHasPageFields(!hasPageFields)}
        >
          {pages ?? "تعیین صفحات"}
          <ChevronDown aria-hidden className="fold-chevron" />
        </Button>
        {pages && (
          <Button
            variant="ghost"
            size="icon"
            aria-label="پاک کردن صفحات"
            onClick={() => setPages({ pageFrom: undefined, pageTo: undefined })}
          >
            <X aria-hidden />
          </Button>
        )}
      </div>
      {scope.chapters.length > 0 && (
        <p className="px-1 text-muted-foreground text-sm">{chaptersText(scope)}</p>
      )}
      {topics.length > 0 && (
        <p className="wrap-anywhere line-clamp-2 px-1 text-muted-foreground text-sm">
          {topics.slice(0, TOPICS_NAMED).map(topicLabel).join("، ")}
          {topics.length > TOPICS_NAMED && ` و ${toPersianDigits(topics.length - TOPICS_NAMED)} مورد دیگر`}
        </p>
      )}
      {hasPageFields && (
        <div className="grid grid-cols-2 gap-3">
          <PersianNumberInput
            label="از صفحه"
            placeholder="مثلاً ۱۲"
            value={scope.pageFrom}
            onChange={(pageFrom) => setPages({ pageFrom })}
          />
          <PersianNumberInput
            label="تا صفحه"
            placeholder="مثلاً ۲۰"
            value={scope.pageTo}
            onChange={(pageTo) => setPages({ pageTo })}
          />
        </div>
      )}
      <MultiSelectSheet
        open={sheet === "chapters"}
        onClose={close}
        title="انتخاب فصل"
        hint="می‌توانی چند فصل را هم‌زمان انتخاب کنی."
        options={availableChapters.map((chapter) => ({
          value: chapter,
          label: chapterName(chapter),
        }))}
        selected={scope.chapters}
        onToggle={toggleChapter}
      />
      <MultiSelectSheet
        open={sheet === "topics"}
        onClose={close}
        title="انتخاب مبحث"
        hint="اگر هیچ مبحثی انتخاب نکنی، کل فصل(های) انتخاب‌شده برای این ارزشیابی ثبت می‌شود."
        options={availableTopics.map((topic) => ({ value: topic.id, label: topicLabel(topic) }))}
        selected={scope.topicIds}
        onToggle={toggleTopic}
      />
    </div>
  );
}

function PickerButton({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <Button variant="outline" size="sm" aria-haspopup="dialog" className="bg-input" onClick={onClick}>
      {children}
      <ChevronDown aria-hidden />
    </Button>
  );
}

interface ToggleChipsProps<Value extends string> {
  label: string;
  options: readonly { value: Value; label: string }[];
  chosen: readonly Value[];
  onToggle: (value: Value) => void;
}

function ToggleChips<Value extends string>({ label, options, chosen, onToggle }: ToggleChipsProps<Value>) {
  return (
    <fieldset aria-label={label}>
      <div className="flex flex-wrap items-center gap-2">
        <p className={cn(labelClass, "me-1")}>{label}</p>
        {options.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            aria-pressed={chosen.includes(value)}
            onClick={() => onToggle(value)}
            className="chip press touch-area"
          >
            {label}
          </button>
        ))}
      </div>
    </fieldset>
  );
}
