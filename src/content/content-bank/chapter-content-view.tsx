import { FileText, MousePointerClick } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { MediaGallery } from "@/content/media/media-gallery";
import { EmptyState } from "@/shell/controls/empty-state";
import { chapterName } from "@/store/rules/chapter-name";
import type { ChapterBankData, ChapterExamMedia } from "./chapter-bank";
import { ExamQuestionsList } from "./exam-questions-list";
import { StepBack } from "./step-back";

const CONTENT_BANK_TABS = [
  { id: "questions", label: "بانک سوالات" },
  { id: "paperExam", label: "آزمون مدادکاغذی" },
] as const;
type TabId = (typeof CONTENT_BANK_TABS)[number]["id"];

const tabElementId = (id: TabId) => `content-bank-tab-${id}`;
const panelElementId = (id: TabId) => `content-bank-panel-${id}`;

interface ChapterContentViewProps {
  data: ChapterBankData;
  startsWithPaperExam: boolean;
  onBack: () => void;
}

export function ChapterContentView({ data, startsWithPaperExam, onBack }: ChapterContentViewProps) {
  const [chosen, setChosen] = useState<TabId>(startsWithPaperExam ? "paperExam" : "questions");

  function turn(event: KeyboardEvent) {
    const place = CONTENT_BANK_TABS.findIndex(({ id }) => id === chosen);
    const steps: Record<string, number> = { ArrowLeft: place + 1, ArrowRight: place - 1, Home: 0, End: -1 };
    const step = steps[event.key];
    if (step === undefined) return;
    event.preventDefault();
    const next = CONTENT_BANK_TABS.at(step % CONTENT_BANK_TABS.length);
    if (!next) return;
    setChosen(next.id);
    document.getElementById(tabElementId(next.id))?.focus();
  }

  return (
    <section className="grid max-w-3xl justify-items-start gap-3">
      <StepBack onClick={onBack}>تغییر فصل</StepBack>
      <h2 className="px-1 font-bold text-lg">
        {data.subjectName} — {chapterName(data.chapterNumber)}
      </h2>
      <div role="tablist" aria-label="بخش‌های فصل" className="segments w-full">
        {CONTENT_BANK_TABS.map(({ id, label }) => (
          <button
            key={id}
            id={tabElementId(id)}
            type="button"
            role="tab"
            aria-selected={id === chosen}
            aria-controls={id === chosen ? panelElementId(id) : undefined}
            tabIndex={id === chosen ? 0 : -1}
            onClick={() => setChosen(id)}
            onKeyDown={turn}
            className="press"
          >
            {label}
          </button>
        ))}
      </div>
      <div
        id={panelElementId(chosen)}
        role="tabpanel"
        aria-labelledby={tabElementId(chosen)}
        className="w-full"
      >
        {chosen === "questions" ? (
          <ExamQuestionsList groups={data.examQuestionGroups} />
        ) : (
          <PaperExamPanel {...data} />
        )}
      </div>
    </section>
  );
}

function PaperExamPanel({ paperExamFiles, interactiveExams }: ChapterExamMedia) {
  return (
    <div className="grid gap-5">
      <section className="grid gap-3">
        <h3 className="flex items-center gap-2 px-1 font-bold">
          <FileText aria-hidden className="text-primary-ink" />
          آزمون مدادکاغذی
        </h3>
        {paperExamFiles.length > 0 ? (
          <MediaGallery items={paperExamFiles} />
        ) : (
          <div className="card">
            <EmptyState
              compact
              icon={FileText}
              tone="sun"
              title="برای این فصل هنوز آزمون مدادکاغذی منتشر نشده"
            />
          </div>
        )}
      </section>
      {interactiveExams.length > 0 && (
        <section className="grid gap-3">
          <h3 className="flex items-center gap-2 px-1 font-bold">
            <MousePointerClick aria-hidden className="text-primary-ink" />
            آزمون تعاملی
          </h3>
          <MediaGallery items={interactiveExams} />
        </section>
      )}
    </div>
  );
}
