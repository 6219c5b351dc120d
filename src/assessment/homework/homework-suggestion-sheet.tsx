import { useId, useState } from "react";
import { requireActiveClassroomId } from "@/shell/classroom/active-classroom";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError, FieldLabel } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { useWrite } from "@/shell/use-write";
import type { LessonContent } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { type HomeworkBatchRow, homeworkService } from "../homework-service";
import { usePreferredHomeworkDueDate } from "../use-preferred-homework-due-date";
import { type DueChoice, DueDateChoice, dueDateOf } from "./due-date-choice";
import { suggestionEntries } from "./homework-suggestions";
import { SuggestionToggle } from "./suggestion-toggle";

export interface HomeworkSuggestionSheetProps {
  open: boolean;
  subjectId: string;
  subjectName: string;
  /** The topic that was just recorded. */
  content: LessonContent | null;
  /** The second topic of a catch-up session. */
  secondaryContent?: LessonContent;
  /** Also called by whatever else closes the sheet. */
  onSkip: () => void;
  onCreated: (homeworkIds: string[]) => void;
}

/** Offers homework for the lesson that was just recorded: what its plan proposes, and what she writes herself. */
export function HomeworkSuggestionSheet(props: HomeworkSuggestionSheetProps) {
  return <Offer key={useOpeningCount(props.open)} {...props} />;
}

function Offer({
  open,
  subjectId,
  subjectName,
  content,
  secondaryContent,
  onSkip,
  onCreated,
}: HomeworkSuggestionSheetProps) {
  const id = useId();
  const topics = [content, secondaryContent].filter((topic) => !!topic);
  const [entries, setEntries] = useState(() => topics.flatMap(suggestionEntries));
  const [text, setText] = useState("");
  const [due, setDue] = useState<DueChoice>("default");
  const { preferredDueDate } = usePreferredHomeworkDueDate(open ? subjectId : undefined);
  const { isBusy, error, run } = useWrite();
  usePendingWork(open && text !== "", "homework-suggestion", "تکلیف ثبت‌نشده");

  const rows: HomeworkBatchRow[] = [...entries];
  if (text.trim()) {
    rows.push({
      level: "general",
      title: text.trim(),
      assignedStudentIds: [],
      selected: true,
      lessonContentId: content?.id,
    });
  }
  const count = rows.filter((row) => row.selected).length;

  async function save() {
    let ids: string[] = [];
    const isStored = await run(async () => {
      const classroomId = await requireActiveClassroomId();
      const dueDate = dueDateOf(due, preferredDueDate);
      const stored = await homeworkService.createMultipleHomework(classroomId, subjectId, dueDate, rows);
      ids = stored.map((homework) => homework.id);
    }, "خطا در ثبت تکالیف");
    if (isStored) onCreated(ids);
  }

  return (
    <ResponsiveSheet
      open={open}
      onClose={() => isBusy || onSkip()}
      title={`تکلیف برای ${subjectName}؟`}
      // A thumb that strays beside the sheet must not throw written words away.
      closeOnBackdropClick={text === ""}
      bodyClassName="grid gap-4"
    >
      <p className="text-muted-foreground text-sm">
        هر تعداد که می‌خواهی انتخاب کن — یا بدون ثبت تکلیف رد شو.
      </p>
      {topics.map((topic) => (
        <div key={topic.id} className="grid gap-2 empty:hidden">
          {topics.length > 1 && <h3 className="font-bold">{toPersianDigits(topic.topic)}</h3>}
          {entries.map(
            (entry) =>
              entry.lessonContentId === topic.id && (
                <SuggestionToggle
                  key={entry.level}
                  entry={entry}
                  onToggle={() =>
                    setEntries(
                      entries.map((other) =>
                        other === entry ? { ...entry, selected: !entry.selected } : other,
                      ),
                    )
                  }
                />
              ),
          )}
        </div>
      ))}
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={id}>تکلیف دستی</FieldLabel>
        <textarea
          id={id}
          rows={2}
          placeholder="اگر تکلیف دیگری در نظر داری، اینجا بنویس"
          className={cn(fieldClass, "field-sizing-content max-h-60 min-h-20 resize-none")}
          value={text}
          onChange={(event) => setText(event.target.value)}
        />
      </div>
      <DueDateChoice due={due} onDue={setDue} preferredDueDate={preferredDueDate} />
      <div className="sticky -bottom-4 -mx-4 -mb-4 grid gap-2 bg-sheet px-4 pt-2 pb-4">
        {error && <ActionError>{error}</ActionError>}
        <div className="flex gap-2">
          <Button size="lg" className="flex-1" busy={isBusy} disabled={count === 0} onClick={save}>
            {count > 0 ? `ثبت ${toPersianDigits(count)} تکلیف` : "ثبت تکلیف"}
          </Button>
          <Button size="lg" variant="secondary" disabled={isBusy} onClick={onSkip}>
            هیچ‌کدام
          </Button>
        </div>
      </div>
    </ResponsiveSheet>
  );
}
