import { School } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { SaveBar } from "@/shell/controls/save-bar";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeOrdinalFa } from "@/store/rules/grades";
import { availableNewYearActions, type NewYearDraft, newGradeFor } from "./new-year-rules";
import { draftAfterAction, type NewYearEntry } from "./use-new-year-drafts";

interface NewYearActionsProps {
  entries: readonly NewYearEntry[];
  target: string;
  schoolText: string | undefined;
  /** Absent while no classroom is chosen. */
  onNext: (() => void) | undefined;
}

/** First step: what becomes of each classroom. */
export function NewYearActions({ entries, target, schoolText, onNext }: NewYearActionsProps) {
  return (
    <>
      <p className="px-1 leading-[1.9]">
        برای هر کلاس بگو در سال {target} چه شود. کلاس امسال بایگانی و فقط‌خواندنی می‌شود؛ هیچ حضور، ارزیابی یا
        یادداشتی پاک یا عوض نمی‌شود.
      </p>
      {schoolText && (
        <Notice tone="info" icon={School}>
          {schoolText}
        </Notice>
      )}
      {entries.map(({ classroom, students, draft, change }) => (
        <section key={classroom.id} aria-label={classroom.name} className="card grid gap-3 p-4">
          <div>
            <h2 className="wrap-anywhere font-bold text-lg">{classroom.name}</h2>
            <p className="text-muted-foreground text-sm">
              پایه‌ی {gradeOrdinalFa(classroom.grade)} — {classroom.academicYear} —{" "}
              {toPersianDigits(students.length)} دانش‌آموز
            </p>
          </div>
          <RadioChipGroup<NewYearDraft["action"]>
            options={[...availableNewYearActions(classroom.grade), "skip" as const].map((action) => ({
              value: action,
              label: labelOf(action, classroom.grade),
            }))}
            value={draft.action}
            onChange={(action) => action !== draft.action && change(draftAfterAction(classroom, action))}
          />
        </section>
      ))}
      <SaveBar>
        <Button size="lg" className="w-full" disabled={!onNext} onClick={onNext}>
          ادامه
        </Button>
      </SaveBar>
    </>
  );
}

function labelOf(action: NewYearDraft["action"], grade: number): string {
  switch (action) {
    case "promote":
      return `ارتقا به ${gradeOrdinalFa(newGradeFor(action, grade) ?? grade)}`;
    case "sameGrade":
      return "همین پایه، بچه‌های تازه";
    case "archiveOnly":
      return "فقط بایگانی";
    case "skip":
      return "فعلاً دست نزن";
  }
}
