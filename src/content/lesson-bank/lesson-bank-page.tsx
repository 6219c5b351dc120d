import { BookOpen } from "lucide-react";
import { startTransition, useCallback, useEffect, useEffectEvent, useState } from "react";
import { useSearch } from "wouter";
import { syllabusStatusStore } from "@/content/packages/syllabus-status-store";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { SnapStrip, SnapStripPane, useChipStrip, useSnapStrip } from "@/shell/controls/snap-strip";
import { subjectIcons } from "@/shell/controls/subject-icons";
import { useLastOpen } from "@/shell/controls/use-last-open";
import { useLaterView } from "@/shell/use-later-view";
import { useLiveStore } from "@/shell/use-live-store";
import { useWrite } from "@/shell/use-write";
import type { LessonContent } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { type LessonBankData, lessonBankStore } from "./lesson-bank-store";
import { SubjectTopics } from "./subject-topics";

const loadPlanSheet = () => import("./lesson-plan-sheet").then((module) => module.LessonPlanSheet);
const loadNotDownloaded = () =>
  import("./plan-not-downloaded-sheet").then((module) => module.PlanNotDownloadedSheet);

/** All topics of the active classroom's grade, whether or not they are due. The address may name one to open. */
export function LessonBankPage() {
  const { data, isLoading, error } = useLiveStore(lessonBankStore);
  const address = new URLSearchParams(useSearch());
  const askedId = address.get("content");
  const [selected, setSelected] = useState<LessonContent>();
  const { run, error: openError } = useWrite();

  /** As it is stored now: whether its plan is there may have changed since the list was read. */
  const open = useCallback(
    (id: string) => {
      const read = async () => setSelected((await repositories.lessonContent.getById(id)) ?? undefined);
      void run(read, "خطا در بارگذاری");
    },
    [run],
  );
  const openAsked = useEffectEvent(() => {
    if (askedId) open(askedId);
  });
  useEffect(() => openAsked(), []);
  // A teacher who comes here first has no topics on the device yet.
  useEffect(() => void syllabusStatusStore.ensure(), []);

  const isOpen = selected !== undefined;
  const topic = useLastOpen(isOpen, selected);
  const LessonPlanSheet = useLaterView(loadPlanSheet, isOpen && selected.isPlanAvailable);
  const PlanNotDownloadedSheet = useLaterView(loadNotDownloaded, isOpen && !selected.isPlanAvailable);
  const close = () => setSelected(undefined);

  return (
    <div className="page">
      <PageHeader title="بانک طرح درس" showBack />
      {(error ?? openError) && <ErrorBanner>{error ?? openError}</ErrorBanner>}
      {!error && isLoading && <Skeleton />}
      {!error && !isLoading && data.subjects.length === 0 && (
        <EmptyState icon={BookOpen} tone="ocean" title="برای این کلاس درسی ثبت نشده است" />
      )}
      {!error && data.subjects.length > 0 && <Subjects data={data} onOpen={open} />}
      {topic?.isPlanAvailable && LessonPlanSheet && (
        <LessonPlanSheet
          open={isOpen}
          contentId={topic.id}
          startInEditMode={address.get("edit") === "1"}
          color={data.subjects.find(({ id }) => id === topic.subjectId)?.color ?? ""}
          onClose={close}
        />
      )}
      {topic && !topic.isPlanAvailable && PlanNotDownloadedSheet && (
        <PlanNotDownloadedSheet open={isOpen} topic={topic} onClose={close} />
      )}
    </div>
  );
}

interface SubjectsProps {
  data: LessonBankData;
  onOpen: (id: string) => void;
}

/** One subject at a time, turned by a swipe or by its chip. */
function Subjects({ data, onOpen }: SubjectsProps) {
  const { subjects, contentsBySubject, statusMap } = data;
  const ids = subjects.map(({ id }) => id);
  const [chosenId, setChosenId] = useState<string>();
  const shownId = ids.find((id) => id === chosenId) ?? ids[0];
  const { containerRef, focusPane } = useSnapStrip({ ids, onActiveChange: setChosenId });
  const { stripRef, centerChip } = useChipStrip();
  useEffect(() => {
    if (shownId) centerChip(shownId);
  }, [centerChip, shownId]);
  // The subject in sight doesn't wait for the others. They come one by one, so that a tap meanwhile undoes little.
  const [drawnIds, setDrawnIds] = useState<readonly string[]>([]);
  if (shownId && !drawnIds.includes(shownId)) setDrawnIds([...drawnIds, shownId]);
  const nextId = ids.find((id) => !drawnIds.includes(id));
  useEffect(() => {
    if (nextId) startTransition(() => setDrawnIds((drawn) => [...drawn, nextId]));
  }, [nextId]);

  return (
    <>
      <div ref={stripRef} className="chip-row -mx-(--gutter) px-(--gutter) py-1 lg:-mx-1 lg:px-1">
        {subjects.map(({ id, name, icon }) => {
          const Icon = subjectIcons[icon];
          return (
            <button
              key={id}
              type="button"
              data-strip-chip={id}
              aria-pressed={id === shownId}
              onClick={() => focusPane(id)}
              className="chip press touch-area flex-none"
            >
              {Icon && <Icon aria-hidden className="size-4" />}
              {name}
            </button>
          );
        })}
      </div>
      <SnapStrip containerRef={containerRef} className="-mx-(--gutter) -mt-1.5 gap-0">
        {subjects.map(({ id }) => (
          <SnapStripPane
            key={id}
            paneId={id}
            // A long subject makes the page long, and costs anything, only while it is looked at.
            className={cn(
              "overflow-clip px-(--gutter) pt-1.5 pb-2 [contain-intrinsic-height:200vh] [content-visibility:auto]",
              id !== shownId && "h-[calc(100vh-19rem)]",
            )}
          >
            {drawnIds.includes(id) && (
              <SubjectTopics topics={contentsBySubject.get(id) ?? []} statusMap={statusMap} onOpen={onOpen} />
            )}
          </SnapStripPane>
        ))}
      </SnapStrip>
    </>
  );
}

function Skeleton() {
  return (
    <>
      <div className="skeleton h-11" />
      <div className="skeleton h-12" />
      <div className="skeleton h-96 rounded-lg" />
    </>
  );
}
