import {
  BookOpen,
  ClipboardList,
  FileText,
  ListChecks,
  type LucideIcon,
  Paperclip,
  Pin,
  StickyNote,
  Target,
} from "lucide-react";
import { type ReactNode, useCallback } from "react";
import type { LessonPlanDraft } from "@/content/model/lesson-plan-draft";
import { Fold } from "@/shell/controls/fold";
import type { TeachingStep } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { HomeworkEditor } from "./homework-editor";
import { MediaBucketsEditor } from "./media-buckets-editor";
import { NotesEditor } from "./notes-editor";
import { PlanField, TextBlock } from "./plan-fields";
import { SampleQuestionsEditor } from "./sample-questions-editor";
import { SessionFactsEditor } from "./session-facts-editor";
import { StepsEditor } from "./steps-editor";
import { StringListEditor } from "./string-list-editor";

export interface LessonPlanFormProps {
  draft: LessonPlanDraft;
  /** Gets the changed fields, each whole. */
  onPatch: (fields: Partial<LessonPlanDraft>) => void;
}

/** Every field of a lesson plan. The draft belongs to the caller, which also checks and stores it. */
export function LessonPlanForm({ draft, onPatch }: LessonPlanFormProps) {
  const { teachingSteps, examSampleQuestions } = draft;
  const changeSteps = useCallback((steps: TeachingStep[]) => onPatch({ teachingSteps: steps }), [onPatch]);
  return (
    <div className="grid grid-cols-1 gap-3">
      <FormSection title="مشخصات جلسه" icon={Pin} startsOpen>
        <SessionFactsEditor draft={draft} onPatch={onPatch} />
      </FormSection>
      <FormSection title="اهداف و پیش‌نیاز" icon={Target}>
        <StringListEditor
          label="اهداف جلسه"
          hint="۲ تا ۳ هدف، هر کدام با «دانش‌آموز بتواند...»"
          placeholder="دانش‌آموز بتواند..."
          addLabel="افزودن هدف"
          items={draft.sessionObjectives}
          onChange={(sessionObjectives) => onPatch({ sessionObjectives })}
        />
        <PlanField label="پیش‌نیاز" hint="دانش پیشین لازم — یک جمله">
          {(names) => (
            <TextBlock
              {...names}
              rows={2}
              value={draft.prerequisite}
              onChange={(prerequisite) => onPatch({ prerequisite })}
            />
          )}
        </PlanField>
      </FormSection>
      <FormSection title="وسایل و روش تدریس" icon={ClipboardList}>
        <StringListEditor
          label="وسایل معلم"
          hint="فقط موارد غیرمعمول که باید از قبل تهیه کنی"
          addLabel="افزودن وسیله"
          items={draft.teacherMaterials}
          onChange={(teacherMaterials) => onPatch({ teacherMaterials })}
        />
        <StringListEditor
          label="وسایل دانش‌آموز"
          hint="فقط موارد غیرمعمول که دانش‌آموز باید بیاورد"
          addLabel="افزودن وسیله"
          items={draft.studentMaterials}
          onChange={(studentMaterials) => onPatch({ studentMaterials })}
        />
        <PlanField label="روش تدریس">
          {(names) => (
            <TextBlock
              {...names}
              rows={3}
              placeholder="مثلاً: بحث گروهی با حل تمرین در پایان"
              value={draft.teachingMethod}
              onChange={(teachingMethod) => onPatch({ teachingMethod })}
            />
          )}
        </PlanField>
      </FormSection>
      <FormSection
        title="گام‌های تدریس"
        icon={ListChecks}
        startsOpen
        badge={`${toPersianDigits(teachingSteps.length)} گام`}
      >
        <StepsEditor steps={teachingSteps} estimatedTime={draft.estimatedTime} onChange={changeSteps} />
      </FormSection>
      <FormSection title="نکات معلم" icon={StickyNote}>
        <NotesEditor
          label="نکات سطح جلسه"
          hint="نکاتی که به گام خاصی نمی‌چسبند — آمادگی پیش از جلسه، دانش پس‌زمینه، نکته‌ی کلی"
          notes={draft.teacherNotes}
          onChange={(teacherNotes) => onPatch({ teacherNotes })}
        />
      </FormSection>
      <FormSection title="پیشنهاد تکلیف" icon={BookOpen}>
        <HomeworkEditor
          suggestions={draft.homeworkSuggestions}
          onChange={(homeworkSuggestions) => onPatch({ homeworkSuggestions })}
        />
      </FormSection>
      <FormSection
        title="سؤال‌های نمونه‌ی آزمون"
        icon={FileText}
        badge={`${toPersianDigits(examSampleQuestions.length)} سؤال`}
      >
        <SampleQuestionsEditor
          draft={draft}
          onChange={(questions) => onPatch({ examSampleQuestions: questions })}
        />
      </FormSection>
      <FormSection title="پیوست‌های رسانه‌ای" icon={Paperclip}>
        <MediaBucketsEditor media={draft.media} onChange={(media) => onPatch({ media })} />
      </FormSection>
    </div>
  );
}

interface FormSectionProps {
  title: string;
  icon: LucideIcon;
  startsOpen?: boolean;
  badge?: string;
  children: ReactNode;
}

function FormSection({ badge, children, ...fold }: FormSectionProps) {
  return (
    <Fold {...fold} end={badge && <span className="badge">{badge}</span>}>
      <div className="grid grid-cols-1 gap-5">{children}</div>
    </Fold>
  );
}
