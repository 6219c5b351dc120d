import { BookOpen, Layers } from "lucide-react";
import type { ReactNode } from "react";
import { useSearch } from "wouter";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ListRow } from "@/shell/controls/list-row";
import { PageHeader } from "@/shell/controls/page-header";
import { subjectColorCategory, subjectColorVar } from "@/shell/controls/subject-colors";
import { subjectIcons } from "@/shell/controls/subject-icons";
import type { Subject } from "@/store/core/records";
import { chapterName } from "@/store/rules/chapter-name";
import { ChapterContentView } from "./chapter-content-view";
import { StepBack } from "./step-back";
import { useContentBrowser } from "./use-content-browser";

/** Subject, then chapter, then what the chapter offers for an exam. */
export function ContentBrowsePage() {
  const asked = new URLSearchParams(useSearch());
  const browser = useContentBrowser({ subjectId: asked.get("subjectId"), chapter: asked.get("chapter") });
  const { isLoading, error, subjects, subject, chapters, chapterData } = browser;

  function content(): ReactNode {
    if (error) return <ErrorBanner>{error}</ErrorBanner>;
    if (isLoading) return <p className="py-12 text-center text-muted-foreground">در حال بارگذاری...</p>;
    if (!subject) return <SubjectPicker subjects={subjects} onChoose={browser.openSubject} />;
    if (!chapterData) {
      return (
        <ChapterPicker
          subjectName={subject.name}
          chapters={chapters}
          onChoose={browser.openChapter}
          onBack={browser.backToSubjects}
        />
      );
    }
    return (
      <ChapterContentView
        key={chapterData.chapterNumber}
        data={chapterData}
        startsWithPaperExam={asked.get("tab") === "paper-exam"}
        onBack={browser.backToChapters}
      />
    );
  }

  return (
    <div className="page">
      <PageHeader title="بانک محتوا" showBack />
      {content()}
    </div>
  );
}

interface SubjectPickerProps {
  subjects: readonly Subject[];
  onChoose: (subjectId: string) => void;
}

function SubjectPicker({ subjects, onChoose }: SubjectPickerProps) {
  if (subjects.length === 0) {
    return <EmptyState icon={Layers} tone="ocean" title="درسی برای این پایه ثبت نشده" />;
  }
  return (
    <section className="grid max-w-3xl gap-3">
      <h2 className="px-1 font-bold text-lg">ابتدا درس را انتخاب کن</h2>
      <div className="grid grid-cols-2 gap-2">
        {subjects.map(({ id, name, icon, color }) => {
          const Icon = subjectIcons[icon];
          return (
            <button
              key={id}
              type="button"
              onClick={() => onChoose(id)}
              className="card press relative flex min-h-16 items-center gap-2.5 overflow-clip p-3 ps-4 text-start font-semibold active:bg-muted"
            >
              <span
                aria-hidden
                className="absolute inset-y-0 start-0 w-1"
                style={{ backgroundColor: subjectColorVar(color) }}
              />
              {Icon && (
                <span
                  className={cn(
                    "grid size-9 flex-none place-items-center rounded-sm",
                    `cat-${subjectColorCategory(color)}`,
                  )}
                >
                  <Icon aria-hidden className="text-(--cat-vivid)" />
                </span>
              )}
              <span className="wrap-anywhere min-w-0 text-sm">{name}</span>
            </button>
          );
        })}
      </div>
    </section>
  );
}

interface ChapterPickerProps {
  subjectName: string;
  chapters: readonly number[];
  onChoose: (chapter: number) => void;
  onBack: () => void;
}

function ChapterPicker({ subjectName, chapters, onChoose, onBack }: ChapterPickerProps) {
  return (
    <section className="grid max-w-3xl justify-items-start gap-3">
      <StepBack onClick={onBack}>تغییر درس</StepBack>
      <h2 className="px-1 font-bold text-lg">فصل {subjectName} را انتخاب کن</h2>
      {chapters.length === 0 ? (
        <div className="w-full">
          <EmptyState
            icon={BookOpen}
            tone="ocean"
            title={`برای «${subjectName}» هنوز محتوایی در بانک ثبت نشده`}
          />
        </div>
      ) : (
        <ul className="card rows w-full">
          {chapters.map((chapter) => (
            <ListRow key={chapter} title={chapterName(chapter)} onClick={() => onChoose(chapter)} />
          ))}
        </ul>
      )}
    </section>
  );
}
