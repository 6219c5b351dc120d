import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { useLiveQuery } from "@/shell/use-live-query";
import { useLiveStore } from "@/shell/use-live-store";
import { repositories } from "@/store/repositories/repositories";
import { classroomSubjectsStore } from "../classroom-subjects-store";
import type { HomeworkWithSubject } from "../homework-service";
import { withSubject } from "./homework-entry";
import { HomeworkFields, type HomeworkFormProps } from "./homework-fields";
import { homeworkFault } from "./homework-form-schema";

interface ManualHomeworkFormProps extends HomeworkFormProps {
  hasFixedSubject: boolean;
  homeworkToEdit: HomeworkWithSubject | undefined;
}

/** A plain form, also for changing a homework. */
export function ManualHomeworkForm({ hasFixedSubject, homeworkToEdit, ...form }: ManualHomeworkFormProps) {
  const { entry, onSubmit } = form;
  const { data: topic } = useLiveQuery(readTopic, [homeworkToEdit?.lessonContentId]);
  usePendingWork(entry.isTyped, "manual-homework-form", "تکلیف ثبت‌نشده");

  return (
    <>
      {!hasFixedSubject && <SubjectChips {...form} />}
      <HomeworkFields
        {...form}
        topic={topic}
        dueDate={entry.dueDate ?? ""}
        placeholder="مثال: تمرین صفحه ۴۵ تا ۴۸ را در دفتر مشق بنویسید"
        datePlaceholder="اختیاری"
        submitLabel={homeworkToEdit ? "ذخیره تغییرات" : "ثبت تکلیف"}
        onSubmit={(values) => onSubmit(values)}
      />
    </>
  );
}

const readTopic = async (id: string | undefined) => (id ? repositories.lessonContent.getById(id) : null);

function SubjectChips({ entry, onEntry }: HomeworkFormProps) {
  const { data: subjects, error } = useLiveStore(classroomSubjectsStore);
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  return (
    <RadioChipGroup
      label="درس"
      required
      options={subjects.map(({ id, name }) => ({ value: id, label: name }))}
      value={entry.subjectId}
      onChange={(id) => onEntry(withSubject(entry, id))}
      error={entry.isChecked ? homeworkFault("subjectId", entry.subjectId) : undefined}
    />
  );
}
