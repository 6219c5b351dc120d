import { ChevronRight, Trash2 } from "lucide-react";
import { teachingService } from "@/lessons/teaching-service";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ActionError } from "@/shell/controls/field";
import { ListRow } from "@/shell/controls/list-row";
import { RowAction } from "@/shell/controls/row-action";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useLiveQuery } from "@/shell/use-live-query";
import { useWrite } from "@/shell/use-write";
import type { LessonRecord, Subject } from "@/store/core/records";
import { chapterName } from "@/store/rules/chapter-name";
import { formatDateShort } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { READING, readChapterTopics } from "./makeup-reads";

interface ChapterStepProps {
  classroomId: string;
  subject: Subject;
  /** The chapter from which she has come back. */
  lastChapter: number | undefined;
  onBack: () => void;
  onChoose: (chapter: number) => void;
}

const readChapters = (grade: number, subjectId: string) =>
  teachingService.getAvailableChapters(grade, subjectId);
const readRecent = (classroomId: string, subjectId: string) =>
  teachingService.getRecentRecords(classroomId, subjectId);

export function ChapterStep({ classroomId, subject, lastChapter, onBack, onChoose }: ChapterStepProps) {
  const { id, grade } = subject;
  const chapters = useLiveQuery(readChapters, [grade, id], READING);
  const recent = useLiveQuery(readRecent, [classroomId, id], READING);
  const topics = useLiveQuery(readChapterTopics, [classroomId, id, grade, lastChapter], READING);
  const error = chapters.error ?? recent.error ?? topics.error;

  return (
    <>
      <BackButton onClick={onBack}>تغییر درس</BackButton>
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {!error && !chapters.data && <p className="text-muted-foreground">در حال بارگذاری...</p>}
      {chapters.data?.length === 0 && (
        <p className="text-muted-foreground">برای این درس هنوز طرح درسی ثبت نشده</p>
      )}
      <ul className="grid grid-cols-3 gap-2 empty:hidden">
        {chapters.data?.map((chapter) => (
          <li key={chapter} className="grid">
            <Button variant="secondary" className="px-1" onClick={() => onChoose(chapter)}>
              {chapterName(chapter)}
            </Button>
          </li>
        ))}
      </ul>
      {recent.data && recent.data.length > 0 && (
        <MakeupHistoryList
          records={recent.data}
          titles={new Map(topics.data?.map(({ content }) => [content.id, content.topic]))}
        />
      )}
    </>
  );
}

export function BackButton({ onClick, children }: { onClick: () => void; children: string }) {
  return (
    <Button variant="ghost" size="sm" className="-ms-2 justify-self-start text-primary-ink" onClick={onClick}>
      <ChevronRight />
      {children}
    </Button>
  );
}

interface MakeupHistoryListProps {
  records: readonly LessonRecord[];
  /** Those known so far, by the ids of their topics. */
  titles: ReadonlyMap<string, string>;
}

function MakeupHistoryList({ records, titles }: MakeupHistoryListProps) {
  return (
    <section className="grid gap-2">
      <SectionHeading>تاریخچه تدریس</SectionHeading>
      <ul className="card rows">
        {records.map((record) => (
          <RecordRow key={record.id} record={record} titles={titles} />
        ))}
      </ul>
    </section>
  );
}

interface RecordRowProps extends Pick<MakeupHistoryListProps, "titles"> {
  record: LessonRecord;
}

function RecordRow({ record: { id, date, lessonContentIds }, titles }: RecordRowProps) {
  const { error, run } = useWrite();
  return (
    <ListRow
      title={
        lessonContentIds.flatMap((topicId) => titles.get(topicId) ?? []).join(" + ") ||
        `${toPersianDigits(lessonContentIds.length)} مبحث`
      }
      detail={formatDateShort(date)}
      end={
        <RowAction
          icon={Trash2}
          label="حذف رکورد"
          tone="danger"
          onClick={() =>
            void run(
              () => teachingService.deleteRecordById(id),
              () => "خطا در لغو ثبت تدریس",
            )
          }
        />
      }
    >
      {error && <ActionError>{error}</ActionError>}
    </ListRow>
  );
}
