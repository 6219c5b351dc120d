import { normalizeHomework } from "@/content/model/lesson-plan-draft";
import { HOMEWORK_LABEL } from "@/content/model/plan-labels";
import type { HomeworkLevel, HomeworkSuggestion } from "@/store/core/records";
import { changeAt } from "./list-changes";
import { PlanField, TextBlock } from "./plan-fields";

const HINTS: Record<HomeworkLevel, string> = {
  general: "تکلیف معمول از کتاب — همه‌ی کلاس انجام می‌دهند",
  challenging: "یک پله سخت‌تر — برای دانش‌آموزان قوی‌تر",
  creative: "پاسخ یکتا ندارد — ساختن، کشف، ربط به زندگی",
  group: "با یک نفر دیگر — هم‌کلاسی، خواهر، برادر یا والدین",
};

interface HomeworkEditorProps {
  suggestions: readonly HomeworkSuggestion[];
  onChange: (suggestions: HomeworkSuggestion[]) => void;
}

export function HomeworkEditor({ suggestions, onChange }: HomeworkEditorProps) {
  const levels = normalizeHomework(suggestions);
  return levels.map(({ level, text }, place) => (
    <PlanField key={level} label={HOMEWORK_LABEL[level]} hint={HINTS[level]}>
      {(names) => (
        <TextBlock
          {...names}
          rows={2}
          aria-label={`تکلیف ${HOMEWORK_LABEL[level]}`}
          placeholder="خالی بماند یعنی برای این سطح تکلیفی نیست"
          value={text}
          onChange={(changed) => onChange(changeAt(levels, place, { text: changed }))}
        />
      )}
    </PlanField>
  ));
}
