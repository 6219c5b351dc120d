import { Check, Lightbulb } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import type { MergedPlan } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits } from "@/store/rules/digits";
import type { MergeSuggestion } from "./merge-suggestion";

interface SuggestionCardProps {
  classroomId: string;
  subjectId: string;
  suggestion: MergeSuggestion;
  /** One of the two topics is taught in a confirmed session. */
  isMerged: boolean;
  isOpen: boolean;
  onToggle: () => void;
}

export function SuggestionCard(props: SuggestionCardProps) {
  const { classroomId, subjectId, suggestion, isMerged, isOpen, onToggle } = props;
  const { chapterNumber, topicATitle, topicBTitle, rationale, focusGuidance, mergedPlan } = suggestion;
  const { isBusy, error, run } = useWrite();

  function confirm() {
    const item = (lessonContentId: string, lessonContentTitle: string) => ({
      subjectId,
      lessonContentId,
      lessonContentTitle,
    });
    const sourceItems = [item(suggestion.topicAId, topicATitle), item(suggestion.topicBId, topicBTitle)];
    return run(
      () =>
        repositories.mergedSession.create({ classroomId, sourceItems, mergedPlan, rationale, focusGuidance }),
      "خطای نامشخص در ذخیره ادغام",
    );
  }

  return (
    <article
      className={cn("grid gap-2.5 rounded-md p-3.5", isMerged ? "bg-success-tint" : "bg-warning-tint")}
    >
      <h4 className="wrap-anywhere font-semibold">
        {toPersianDigits(`${chapterName(chapterNumber)}: ${topicATitle} + ${topicBTitle}`)}
      </h4>
      {rationale && <p className="text-sm">{toPersianDigits(rationale)}</p>}
      {focusGuidance && <Hint>{focusGuidance}</Hint>}
      <Button variant="text" className="justify-self-start text-sm" aria-expanded={isOpen} onClick={onToggle}>
        {isOpen ? "بستن طرح درس" : "مشاهده طرح درس ادغام‌شده"}
      </Button>
      {isOpen && <SuggestedPlan plan={mergedPlan} />}
      {error && <ActionError>خطا در ذخیره ادغام: {error}</ActionError>}
      {isMerged ? (
        <p className="flex items-start gap-2 font-medium text-sm text-success-foreground">
          <Check aria-hidden className="mt-0.5 size-4 flex-none" />
          تأیید شده — در کارت تدریس امروز نمایش داده می‌شود
        </p>
      ) : (
        <Button busy={isBusy} onClick={() => void confirm()}>
          <Check aria-hidden />
          تأیید پیشنهاد — اضافه به برنامه تدریس
        </Button>
      )}
    </article>
  );
}

function Hint({ children }: { children: string }) {
  return (
    <p className="flex items-start gap-2 text-sm">
      <Lightbulb aria-hidden className="mt-1 size-4 flex-none text-(--cat-sun-vivid)" />
      {toPersianDigits(children)}
    </p>
  );
}

function SuggestedPlan({ plan }: { plan: MergedPlan }) {
  const { topic, specificObjectives, teachingSteps = [], summary, estimatedTime } = plan;
  return (
    <div className="grid gap-3 rounded-sm bg-card p-3.5 text-sm">
      <h5 className="font-bold text-base">{toPersianDigits(topic)}</h5>
      {specificObjectives.length > 0 && (
        <section className="grid gap-1">
          <h6 className="font-semibold">اهداف:</h6>
          <ul>
            {specificObjectives.map((objective) => (
              <li key={objective}>• {toPersianDigits(objective)}</li>
            ))}
          </ul>
        </section>
      )}
      {teachingSteps.length > 0 && (
        <section className="grid gap-1">
          <h6 className="font-semibold">گام‌های تدریس:</h6>
          <ol className="grid gap-3">
            {teachingSteps.map(({ title, duration, description, notes = [] }, place) => (
              <li key={`${title} ${description}`} className="grid gap-1">
                <p className="flex flex-wrap items-baseline gap-x-2 font-semibold">
                  {toPersianDigits(`${place + 1}. ${title}`)}
                  <span className="font-normal text-muted-foreground">{toPersianDigits(duration)} دقیقه</span>
                </p>
                <p>{toPersianDigits(description)}</p>
                {notes.map(({ text }) => (
                  <Hint key={text}>{text}</Hint>
                ))}
              </li>
            ))}
          </ol>
        </section>
      )}
      {summary && <p>{toPersianDigits(summary)}</p>}
      <p className="text-muted-foreground">مدت تخمینی: {toPersianDigits(estimatedTime)} دقیقه</p>
    </div>
  );
}
