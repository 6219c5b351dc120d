import { BookOpen, ChevronDown } from "lucide-react";
import { useState } from "react";
import { ExamQuestionsList } from "@/content/content-bank/exam-questions-list";
import { useSheetClose } from "@/shell/controls/back-button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Sheet, SheetContent, SheetHeader, SheetTitle } from "@/shell/controls/sheet";
import { TickBox } from "@/shell/controls/tick-box";
import { chapterName } from "@/store/rules/chapter-name";
import { useReferenceQuestions } from "./use-reference-questions";

interface ReferenceQuestionsSheetProps {
  open: boolean;
  onClose: () => void;
  grade: number | undefined;
  subjectId: string | undefined;
  subjectName: string;
}

/** Sample questions to ask in class. What was chosen stays from one opening to the next. */
export function ReferenceQuestionsSheet({
  open,
  onClose,
  grade,
  subjectId,
  subjectName,
}: ReferenceQuestionsSheetProps) {
  const reference = useReferenceQuestions(grade, subjectId);
  const [openChapters, setOpenChapters] = useState<readonly number[]>([]);
  useSheetClose(open, onClose);

  return (
    <Sheet open={open} onOpenChange={(isOpen) => isOpen || onClose()}>
      <SheetContent className="w-[92%] overflow-y-auto overscroll-contain sm:max-w-lg">
        <SheetHeader>
          <SheetTitle>سوالات مرجع — {subjectName}</SheetTitle>
        </SheetHeader>
        <div className="grid gap-3 p-4">
          {reference.isLoading ? (
            <p className="text-muted-foreground">در حال بارگذاری...</p>
          ) : reference.error ? (
            <ErrorBanner>{reference.error}</ErrorBanner>
          ) : reference.chapters.length === 0 ? (
            <EmptyState icon={BookOpen} tone="sky" title="برای این درس هنوز مبحثی ثبت نشده" />
          ) : (
            <>
              <ul className="card rows">
                {reference.chapters.map((chapter) => {
                  const { chapterNumber, topics } = chapter;
                  const isOpen = openChapters.includes(chapterNumber);
                  const isFull = reference.isChapterFullySelected(chapter);
                  const isHalf = reference.isChapterPartiallySelected(chapter);
                  return (
                    <li key={chapterNumber}>
                      <div className="flex items-center">
                        {/* biome-ignore lint/a11y/useSemanticElements: the native box can't be half ticked without a script. */}
                        <button
                          type="button"
                          role="checkbox"
                          aria-checked={isHalf ? "mixed" : isFull}
                          aria-label="انتخاب کل فصل"
                          className="press grid size-13 flex-none place-items-center rounded-md"
                          onClick={() => reference.toggleChapter(chapter)}
                        >
                          <TickBox isTicked={isFull} isHalf={isHalf} />
                        </button>
                        <button
                          type="button"
                          aria-expanded={isOpen}
                          className="flex min-h-13 flex-1 items-center justify-between gap-2 pe-4 font-semibold"
                          onClick={() =>
                            setOpenChapters(
                              isOpen
                                ? openChapters.filter((number) => number !== chapterNumber)
                                : [...openChapters, chapterNumber],
                            )
                          }
                        >
                          {chapterName(chapterNumber)}
                          <ChevronDown aria-hidden className="fold-chevron" />
                        </button>
                      </div>
                      {isOpen && (
                        <ul className="pb-2">
                          {topics.map(({ id, topic }) => {
                            const isChosen = reference.selectedTopicIds.has(id);
                            return (
                              <li key={id}>
                                {/* biome-ignore lint/a11y/useSemanticElements: the whole row is the box. */}
                                <button
                                  type="button"
                                  role="checkbox"
                                  aria-checked={isChosen}
                                  className="flex min-h-11 w-full items-center gap-3 ps-8 pe-4 text-start text-sm active:bg-muted"
                                  onClick={() => reference.toggleTopic(id)}
                                >
                                  <TickBox isTicked={isChosen} />
                                  <span className="wrap-anywhere min-w-0 py-1.5">{topic}</span>
                                </button>
                              </li>
                            );
                          })}
                        </ul>
                      )}
                    </li>
                  );
                })}
              </ul>
              <hr className="border-line" />
              <ExamQuestionsList groups={reference.questionGroups} />
            </>
          )}
        </div>
      </SheetContent>
    </Sheet>
  );
}
