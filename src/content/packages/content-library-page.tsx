import { Check, CloudOff, Download, GraduationCap, LibraryBig, RefreshCw } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { academicSectionName } from "@/content/model/academic-section-name";
import type { ContentManifest, ManifestPackage } from "@/content/model/content-files";
import { NO_CONTENT_FOR_GRADE_TITLE } from "@/lessons/free-teaching-state";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Fold } from "@/shell/controls/fold";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { StepFlow } from "@/shell/controls/step-flow";
import { useLiveQuery } from "@/shell/use-live-query";
import { useMoment } from "@/shell/use-moment";
import type { ContentPackage } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { isSecondaryGrade } from "@/store/rules/grades";
import { contentSyncService } from "./content-sync-service";
import { fileSizeText } from "./file-size-text";
import { UpdateEditsChoiceSheet } from "./update-edits-choice-sheet";
import { updateSection } from "./update-section";
import { type InstallSection, useSectionUpdates } from "./use-section-updates";

const SUCCESS_MS = 3000;

/** The lesson plans that the server has for the active classroom's grade, month by month. */
export function ContentLibraryPage() {
  const { classroom, isHydrated } = useActiveClassroom();
  return (
    <div className="page">
      <PageHeader title="محتوای طرح درس" showBack />
      {!classroom ? (
        isHydrated && <ErrorBanner>کلاس فعال یافت نشد</ErrorBanner>
      ) : isSecondaryGrade(classroom.grade) ? (
        <EmptyState
          icon={LibraryBig}
          tone="sun"
          title={NO_CONTENT_FOR_GRADE_TITLE}
          description="سرفصل و طرح درس متوسطه هنوز منتشر نشده. تدریس را از «درس امروز» بی مبحث ثبت کن؛ به‌محض انتشار همین‌جا می‌آید."
        />
      ) : (
        <GradeLibrary key={classroom.grade} grade={classroom.grade} />
      )}
    </div>
  );
}

function GradeLibrary({ grade }: { grade: number }) {
  const { data: installed, error } = useLiveQuery(contentSyncService.getInstalledPackages, [grade], {
    errorMessage: "خطا در بارگذاری",
  });
  const { manifest, load } = useManifest(grade);
  const [success, setSuccess] = useMoment<string>(SUCCESS_MS);
  const updates = useSectionUpdates(install, failureText);

  async function install(...update: Parameters<InstallSection>) {
    setSuccess(undefined);
    const discarded = await updateSection(...update);
    setSuccess(successText(discarded?.kept));
  }

  const isLoading = manifest === undefined || !installed;
  const problem = updates.error ?? error;
  return (
    <>
      {/* In sight wherever the pressed button stood. */}
      <div
        role="status"
        className="fixed inset-x-4 top-[calc(76px+env(safe-area-inset-top))] z-10 mx-auto max-w-md"
      >
        {success && (
          <Notice tone="success" icon={Check} className="shadow-sheet">
            {success}
          </Notice>
        )}
      </div>
      {problem && (
        <ErrorBanner className="sticky top-[calc(76px+env(safe-area-inset-top))] z-10">{problem}</ErrorBanner>
      )}
      {isLoading && !error && (
        <>
          <div className="skeleton h-14 rounded-lg" />
          <div className="skeleton h-36 rounded-lg" />
          <div className="skeleton h-36 rounded-lg" />
        </>
      )}
      {!isLoading && (
        <>
          <Fold icon={GraduationCap} title="کار با طرح درس" startsOpen={installed.length === 0}>
            <StepFlow steps={EXPLANATION} />
          </Fold>
          <Sections manifest={manifest} installed={installed} updates={updates} />
          <Button
            variant="secondary"
            onClick={() => {
              updates.clearError();
              void load();
            }}
          >
            بررسی دوباره
          </Button>
        </>
      )}
      <UpdateEditsChoiceSheet
        open={updates.editedCount !== undefined}
        editedCount={updates.editedCount ?? 0}
        onClose={updates.stop}
        onChoose={(choice) => void updates.answer(choice)}
      />
    </>
  );
}

const EXPLANATION = [
  {
    title: "سرفصل‌ها برای همه باز است",
    description: "عنوان مبحث‌های همه‌ی بخش‌ها خودکار می‌رسد و ثبت تدریس با همین‌ها کار می‌کند.",
  },
  {
    title: "دانلود و تدریس بدون اینترنت",
    description: "آنچه دانلود کرده‌ای روی دستگاهت می‌ماند؛ کلاسی که اینترنت ندارد هم تدریس قطع نمی‌شود.",
  },
];

interface SectionsProps {
  manifest: ContentManifest | null;
  installed: readonly ContentPackage[];
  updates: Pick<ReturnType<typeof useSectionUpdates>, "downloading" | "start">;
}

function Sections({ manifest, installed, updates }: SectionsProps) {
  if (!manifest) {
    return (
      <Notice tone="neutral" icon={CloudOff}>
        اتصال به سرور برقرار نشد. آنچه از قبل نصب شده کامل کار می‌کند؛ برای دیدن بخش‌های جدید بعداً دوباره امتحان
        کن.
      </Notice>
    );
  }
  if (manifest.packages.length === 0) {
    return (
      <EmptyState
        icon={LibraryBig}
        tone="ocean"
        title="هنوز بخشی برای این پایه منتشر نشده است"
        description="به‌محض انتشار، همین‌جا می‌بینی."
      />
    );
  }
  return (
    <ul className="grid items-start gap-3 lg:grid-cols-2 lg:gap-4">
      {manifest.packages.map((published) => (
        <SectionCard
          key={published.section}
          published={published}
          installed={installed.find(({ section }) => section === published.section)}
          isCurrent={published.section === manifest.currentSection}
          isDownloading={published.section === updates.downloading}
          onDownload={() => void updates.start([published.section])}
        />
      ))}
    </ul>
  );
}

interface SectionCardProps {
  published: ManifestPackage;
  installed: ContentPackage | undefined;
  isCurrent: boolean;
  isDownloading: boolean;
  onDownload: () => void;
}

function SectionCard({ published, installed, isCurrent, isDownloading, onDownload }: SectionCardProps) {
  const { section, version, topicCount, sizeBytes } = published;
  const isOffered = contentSyncService.needsUpdate(installed, version);
  const size = sizeBytes > 0 && ` · ${fileSizeText(sizeBytes)}`;
  return (
    <li className={cn("card grid content-start gap-3 p-4", isCurrent && "border-primary-ink")}>
      <div className="flex flex-wrap items-center gap-2">
        <h2 className="font-bold text-lg">{academicSectionName(section)}</h2>
        {isCurrent && <span className="badge badge-now">ماه جاری</span>}
        {!isOffered && (
          <span className="badge badge-success ms-auto">
            <Check aria-hidden className="size-4" />
            نصب شده
          </span>
        )}
        <p className="basis-full text-muted-foreground text-sm">
          {toPersianDigits(topicCount)} مبحث{size}
        </p>
      </div>
      {isOffered && (
        <Button variant={isCurrent ? "default" : "quiet"} size="lg" busy={isDownloading} onClick={onDownload}>
          {installed ? <RefreshCw /> : <Download />}
          {installed ? "به‌روزرسانی" : "دانلود طرح درس‌ها"}
        </Button>
      )}
    </li>
  );
}

/** Undefined while the server is asked, null where it can't be. */
function useManifest(grade: number) {
  const [manifest, setManifest] = useState<ContentManifest | null>();
  const load = useCallback(async () => {
    setManifest(undefined);
    const found = await contentSyncService.getManifest(grade);
    setManifest(found);
    // The list needn't wait for it. Without the new syllabus the lesson bank keeps its earlier topics.
    if (found?.index) {
      contentSyncService.applyIndex(found.index.url, found.index.checksum, grade).catch(() => undefined);
    }
  }, [grade]);
  useEffect(() => void load(), [load]);
  return { manifest, load };
}

function failureText(failure: unknown): string {
  const isIncomplete = failure instanceof Error && failure.message === "checksum_mismatch";
  return isIncomplete ? "فایل ناقص دریافت شد — دوباره تلاش کن" : "دانلود ناموفق بود";
}

/** `keptTopics`: how many of her own topics have no official text, after her edits were given up. */
function successText(keptTopics: number | undefined): string {
  if (keptTopics === undefined) return "طرح درس‌های این بخش نصب شد — ویرایش‌های تو دست‌نخورده ماند";
  if (keptTopics === 0) return "همه‌ی طرح درس‌های این بخش با نسخه‌ی تازه جایگزین شد";
  return `طرح درس‌های این بخش با نسخه‌ی تازه جایگزین شد — ${toPersianDigits(keptTopics)} مبحثِ قدیمی نسخه‌ی اصلی نداشت و همان‌طور ماند`;
}
