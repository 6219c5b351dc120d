import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { useLiveStore } from "@/shell/use-live-store";
import { calendarService } from "@/store/rules/school-calendar";
import { classroomSubjectsStore } from "../classroom-subjects-store";
import { usePreferredHomeworkDueDate } from "../use-preferred-homework-due-date";
import { HomeworkDraftButton } from "./homework-draft-button";
import { withDraft, withSubject } from "./homework-entry";
import { HomeworkFields, type HomeworkFormProps } from "./homework-fields";
import { smartHomeworkStore } from "./smart-homework-store";
import { SubjectGrid } from "./subject-grid";

interface SmartHomeworkFormProps extends HomeworkFormProps {
  /** The caller has fixed the subject. */
  hasFixedSubject: boolean;
}

/** Starts from the lesson that was taught last in the subject. */
export function SmartHomeworkForm({ hasFixedSubject, ...form }: SmartHomeworkFormProps) {
  const { entry, onEntry } = form;
  const { subjectId, level } = entry;
  const subjects = useLiveStore(classroomSubjectsStore);
  // Read while she is still choosing the subject: in a long year it takes its time.
  const lessons = useLiveStore(smartHomeworkStore);
  const { preferredDueDate } = usePreferredHomeworkDueDate(subjectId || undefined);
  usePendingWork(subjectId !== "", "smart-homework-form", "تکلیف ثبت‌نشده");

  const error = subjects.error ?? (subjectId && lessons.error);
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  if (!subjectId) {
    if (subjects.isLoading) return <p className="text-muted-foreground">در حال بارگذاری...</p>;
    return <SubjectGrid subjects={subjects.data} onChoose={(id) => onEntry(withSubject(entry, id))} />;
  }
  if (lessons.isLoading) return <p className="text-muted-foreground">در حال تشخیص مبحث...</p>;

  const { grade, latestBySubject } = lessons.data;
  const topic = latestBySubject[subjectId];
  const subject = subjects.data.find(({ id }) => id === subjectId);
  return (
    <>
      {!hasFixedSubject && (
        <p className="flex flex-wrap items-center gap-x-4">
          <span className="font-bold text-lg">{subject?.name}</span>
          <Button variant="text" className="text-sm" onClick={() => onEntry(withSubject(entry, ""))}>
            تغییر درس
          </Button>
        </p>
      )}
      <HomeworkFields
        {...form}
        topic={topic}
        dueDate={entry.dueDate ?? preferredDueDate ?? calendarService.getNextSchoolDay()}
        placeholder="متن تکلیف..."
        datePlaceholder="انتخاب تاریخ"
        submitLabel="ثبت تکلیف"
      >
        {!topic && <NothingTaught />}
        {topic && subject && grade !== null && (
          <HomeworkDraftButton
            key={`${topic.id} ${level}`}
            input={{
              grade,
              subjectName: subject.name,
              topic: topic.topic,
              objectivesSummary: topic.sessionObjectives?.slice(0, 2).join(" — ") || topic.topic,
              currentPage: topic.pageStart,
              level,
            }}
            // She may have typed since she asked for it.
            onDraft={(draft) => onEntry((current) => withDraft(current, draft))}
          />
        )}
      </HomeworkFields>
    </>
  );
}

function NothingTaught() {
  return (
    <Notice tone="info">
      <p>هنوز برای این درس تدریسی ثبت نشده. برای دریافت تکلیف هوشمند، اول یک تدریس ثبت کن.</p>
      <Button asChild variant="text">
        <Link href={linkTo("/lesson-today")}>رفتن به ثبت تدریس</Link>
      </Button>
      <p>می‌توانی همین حالا هم تکلیف را دستی بنویسی.</p>
    </Notice>
  );
}
