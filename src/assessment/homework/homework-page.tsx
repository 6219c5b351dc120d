import { ClipboardList, Plus, SearchX, Send } from "lucide-react";
import { useCallback, useState } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { LeadButton } from "@/shell/controls/lead-button";
import { PageHeader } from "@/shell/controls/page-header";
import { SegmentTabs } from "@/shell/controls/segment-tabs";
import { SelectionBar } from "@/shell/controls/selection-bar";
import { useIdSelection } from "@/shell/controls/use-id-selection";
import { useLaterView } from "@/shell/use-later-view";
import { toPersianDigits } from "@/store/rules/digits";
import type { HomeworkWithSubject } from "../homework-service";
import { HomeworkCard } from "./homework-card";
import { HomeworkCards } from "./homework-cards";
import { useHomeworkDeletions } from "./homework-deletions";
import { SubjectFilter, ViewSwitch } from "./homework-filters";
import { NextDaySummarySheet } from "./next-day-summary-sheet";
import { ShareSelectedSheet } from "./share-selected-sheet";
import { type FilterMode, useHomeworkList } from "./use-homework-list";

const loadNew = () => import("./new-homework-sheet").then((module) => module.NewHomeworkSheet);
const loadForm = () => import("./homework-form-sheet").then((module) => module.HomeworkFormSheet);

type Sheet = "create" | "edit" | "summary" | "share";

/** The homework of the active classroom, and the way from there to the parents. */
export function HomeworkPage() {
  const list = useHomeworkList();
  const { items, allItems, filterMode, today } = list;
  const deletions = useHomeworkDeletions();
  const selection = useIdSelection();
  const [isGrouped, setGrouped] = useState(false);
  const [sheet, setSheet] = useState<Sheet>();
  const [edited, setEdited] = useState<HomeworkWithSubject>();
  const NewHomeworkSheet = useLaterView(loadNew, sheet === "create");
  const HomeworkFormSheet = useLaterView(loadForm, sheet === "edit");
  useSheetClose(selection.isOn && sheet === undefined, selection.stop);

  const close = () => setSheet(undefined);
  const edit = useCallback((homework: HomeworkWithSubject) => {
    setEdited(homework);
    setSheet("edit");
  }, []);

  // What waits for its deletion is gone for her already.
  const isThere = ({ id }: HomeworkWithSubject) => !deletions[id];
  const selectable = items.filter(isThere);
  const selectedCount = allItems.filter((item) => selection.ids.has(item.id) && isThere(item)).length;
  const isAllSelected = selectable.length > 0 && selectable.every(({ id }) => selection.ids.has(id));

  const { overDueCount } = list;
  const overdueLabel = overDueCount > 0 ? `تمام‌شده ${toPersianDigits(overDueCount)}` : "تمام‌شده";

  function turnTo(mode: FilterMode) {
    if (mode !== filterMode || selectedCount === 0) selection.stop();
    list.setFilterMode(mode);
  }

  return (
    <div className="page">
      <PageHeader
        title="تکالیف"
        showBack
        action={
          <Button variant="quiet" size="sm" aria-haspopup="dialog" onClick={() => setSheet("create")}>
            <Plus aria-hidden />
            تکلیف
          </Button>
        }
      />
      {list.error && <ErrorBanner>{list.error}</ErrorBanner>}
      {list.isLoading && [1, 2, 3, 4].map((card) => <div key={card} className="skeleton h-36 rounded-lg" />)}
      {!list.isLoading && !list.error && (
        <>
          <div className="flex gap-2">
            <SegmentTabs
              label="زمان تحویل"
              tabs={[
                { id: "upcoming", label: "فعلی" },
                { id: "overdue", label: overdueLabel },
              ]}
              value={filterMode}
              onChoose={turnTo}
              className="flex-1"
            />
            <ViewSwitch isGrouped={isGrouped} onGrouped={setGrouped} />
          </div>
          <LeadButton icon={Send} onClick={() => setSheet("summary")}>
            جمع‌بندی و ارسال تکالیف برای روز کاری بعد
          </LeadButton>
          {!isGrouped && list.availableSubjects.length > 1 && (
            <SubjectFilter
              subjects={list.availableSubjects}
              chosenId={list.selectedSubjectId}
              onChoose={list.setSelectedSubjectId}
            />
          )}
          {items.length > 0 ? (
            <HomeworkCards
              key={`${filterMode} ${list.selectedSubjectId} ${isGrouped}`}
              items={items}
              isGrouped={isGrouped}
              renderCard={(homework) => (
                <HomeworkCard
                  key={homework.id}
                  homework={homework}
                  today={today}
                  isSelecting={selection.isOn}
                  isSelected={selection.ids.has(homework.id)}
                  onStartSelection={selection.start}
                  onToggle={selection.toggle}
                  onEdit={edit}
                />
              )}
            />
          ) : (
            <NothingToShow hasHomework={allItems.length > 0} onCreate={() => setSheet("create")} />
          )}
        </>
      )}
      {selection.isOn && sheet === undefined && (
        <SelectionBar
          label="انتخاب برای ارسال"
          summary={`${toPersianDigits(selectedCount)} تکلیف انتخاب شده`}
          isAllSelected={isAllSelected}
          isEmpty={selectable.length === 0}
          onToggleAll={() => selection.toggleAll(selectable, isAllSelected)}
          onStop={selection.stop}
        >
          <Button disabled={selectedCount === 0} onClick={() => setSheet("share")}>
            ارسال به شاد
          </Button>
        </SelectionBar>
      )}
      <NextDaySummarySheet
        open={sheet === "summary"}
        today={today}
        onClose={close}
        onCreate={() => setSheet("create")}
      />
      <ShareSelectedSheet
        open={sheet === "share"}
        items={selectable.filter(({ id }) => selection.ids.has(id))}
        onClose={close}
      />
      {NewHomeworkSheet && <NewHomeworkSheet open={sheet === "create"} onClose={close} />}
      {HomeworkFormSheet && edited && (
        <HomeworkFormSheet
          open={sheet === "edit"}
          onClose={close}
          preselectedSubjectId={edited.subjectId}
          preselectedSubjectName={edited.subjectName}
          homeworkToEdit={edited}
          isSubmitting={list.isUpdating}
          error={list.updateError}
          onSubmit={(values) => void list.edit(edited, values, close)}
        />
      )}
    </div>
  );
}

function NothingToShow({ hasHomework, onCreate }: { hasHomework: boolean; onCreate: () => void }) {
  if (hasHomework) {
    return (
      <EmptyState
        icon={SearchX}
        tone="sky"
        title="موردی یافت نشد"
        description="فیلتر یا تب دیگری را امتحان کن"
      />
    );
  }
  return (
    <EmptyState
      icon={ClipboardList}
      title="هنوز تکلیفی ثبت نشده"
      description="اولین تکلیف را بساز تا فهرست و جمع‌بندی‌اش اینجا بیاید"
    >
      <Button className="mt-3" aria-haspopup="dialog" onClick={onCreate}>
        ثبت اولین تکلیف
      </Button>
    </EmptyState>
  );
}
