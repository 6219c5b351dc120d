import { FileImage } from "lucide-react";
import { useEffect, useState } from "react";
import { Link, useSearch } from "wouter";
import { MediaGallery } from "@/content/media/media-gallery";
import { linkTo } from "@/shell/addresses";
import { Spinner } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Fold } from "@/shell/controls/fold";
import { PageHeader } from "@/shell/controls/page-header";
import { errorSentence } from "@/shell/error-sentence";
import { useLiveQuery } from "@/shell/use-live-query";
import type { MediaRef, Worksheet } from "@/store/core/records";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits } from "@/store/rules/digits";
import { contentBankService, type SubjectWorksheets, worksheetCount } from "./content-bank-service";
import { WorksheetShareList } from "./worksheet-share-list";

/** What the teacher can hand out to the class. */
export function WorksheetsPage() {
  const { data: overview, error } = useLiveQuery(contentBankService.getWorksheetOverview, [], {
    errorMessage: (failure) => errorSentence(failure, "خطا در بارگذاری کاربرگ‌ها"),
  });
  return (
    <div className="page">
      <PageHeader title="کاربرگ‌ها" showBack />
      {error ? (
        <ErrorBanner>{error}</ErrorBanner>
      ) : overview ? (
        <Subjects overview={overview} />
      ) : (
        <div className="grid place-items-center py-12">
          <Spinner className="size-6" />
        </div>
      )}
    </div>
  );
}

function Subjects({ overview }: { overview: readonly SubjectWorksheets[] }) {
  const asked = new URLSearchParams(useSearch());
  const [askedSubject, askedChapter] = [asked.get("subject"), asked.get("chapter")];
  const [openSubject, setOpenSubject] = useState(askedSubject);
  const askedId = askedSubject && askedChapter && anchorOf(askedSubject, Number(askedChapter));
  useScrollTo(askedId);

  if (overview.length === 0) {
    return (
      <EmptyState
        icon={FileImage}
        tone="lagoon"
        title="برای این کلاس هنوز کاربرگی منتشر نشده"
        description="کاربرگ‌ها با بسته‌های محتوای درسی به اپ می‌رسند"
      >
        <Link href={linkTo("/content-library")} className={emptyStateActionClass}>
          رفتن به کتابخانه‌ی محتوا
        </Link>
      </EmptyState>
    );
  }
  const count = overview.reduce((sum, subject) => sum + worksheetCount(subject), 0);
  return (
    <div className="grid max-w-3xl gap-3">
      <p className="px-1 text-muted-foreground text-sm">
        {toPersianDigits(`${count} کاربرگ در ${overview.length} درس`)}
      </p>
      {overview.map((entry) => {
        const { subject, chapterGroups } = entry;
        return (
          <Fold
            key={subject.id}
            title={subject.name}
            end={<span className="badge">{toPersianDigits(worksheetCount(entry))} کاربرگ</span>}
            isOpen={openSubject === subject.id}
            onToggle={(isOpen) => setOpenSubject(isOpen ? subject.id : null)}
          >
            <div className="grid gap-4">
              {chapterGroups.map(({ chapterNumber, worksheets, mediaWorksheetRefs }) => {
                const id = anchorOf(subject.id, chapterNumber);
                return (
                  <section
                    key={chapterNumber}
                    id={id}
                    className={cn(
                      "grid gap-2",
                      id === askedId && "rounded-md outline-2 outline-primary outline-offset-6",
                    )}
                  >
                    <h3 className="font-bold text-sm">{chapterName(chapterNumber)}</h3>
                    <ChapterWorksheets worksheets={worksheets} mediaWorksheetRefs={mediaWorksheetRefs} />
                  </section>
                );
              })}
            </div>
          </Fold>
        );
      })}
    </div>
  );
}

/** The files above arrive later and would push the chapter out of sight. So it is followed until she touches the page. */
function useScrollTo(id: string | null) {
  useEffect(() => {
    const chapter = id ? document.getElementById(id) : null;
    if (!chapter?.parentElement) return;
    const observer = new ResizeObserver(() => chapter.scrollIntoView({ behavior: "smooth", block: "start" }));
    observer.observe(chapter.parentElement);
    const stop = () => observer.disconnect();
    const touches = ["pointerdown", "wheel", "keydown"];
    for (const touch of touches) window.addEventListener(touch, stop);
    return () => {
      stop();
      for (const touch of touches) window.removeEventListener(touch, stop);
    };
  }, [id]);
}

const anchorOf = (subjectId: string, chapter: number) => `worksheets-${subjectId}-ch-${chapter}`;

interface ChapterWorksheetsProps {
  worksheets: readonly Worksheet[];
  mediaWorksheetRefs: readonly MediaRef[];
}

function ChapterWorksheets({ worksheets, mediaWorksheetRefs }: ChapterWorksheetsProps) {
  const hasBoth = worksheets.length > 0 && mediaWorksheetRefs.length > 0;
  return (
    <>
      {hasBoth && <p className="text-muted-foreground text-xs">کاربرگ کتابخانه</p>}
      {worksheets.length > 0 && <WorksheetShareList worksheets={worksheets} />}
      {hasBoth && <p className="text-muted-foreground text-xs">پیوست طرح درس</p>}
      {mediaWorksheetRefs.length > 0 && <MediaGallery items={mediaWorksheetRefs} />}
    </>
  );
}
