import { Pencil, Undo2, Users } from "lucide-react";
import { useState } from "react";
import type { BehaviorKind } from "@/roster/behavior-service";
import { NoStudentsState } from "@/roster/no-students-state";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { toPersianDigits } from "@/store/rules/digits";
import { BehaviorKindToggle } from "./behavior-kind-toggle";
import { BehaviorReasonEditor } from "./behavior-reason-editor";
import { behaviorReasonStore } from "./behavior-reasons";
import { BehaviorSheetRow } from "./behavior-sheet-row";
import { BulkPointDialog } from "./bulk-point-dialog";
import { ReasonStrip } from "./reason-strip";
import { useBehaviorSheet } from "./use-behavior-sheet";
import { useChosenReasons } from "./use-chosen-reasons";

const POINT_TAG: Readonly<Record<BehaviorKind, string>> = { positive: "۱+", negative: "۱−" };

interface BehaviorSheetProps {
  open: boolean;
  onClose: () => void;
}

/** Behaviour points for the active classroom, one tap a student. Its host keeps it mounted while closed. */
export function BehaviorSheet({ open, onClose }: BehaviorSheetProps) {
  const sheet = useBehaviorSheet(open);
  const chosen = useChosenReasons(sheet.lists);
  const [editor, setEditor] = useState<{ startAdding: boolean }>();
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (!open) {
      chosen.reset();
      setEditor(undefined);
    }
  }
  const { kind } = chosen;
  const reason = chosen.reasonOf(kind);
  const isEmpty = sheet.roster.length === 0;

  return (
    <>
      <ResponsiveSheet
        open={open}
        onClose={onClose}
        title="ثبت رفتار"
        maxWidthClass="max-w-lg"
        frameClassName="h-[85vh]"
        bodyClassName="flex flex-col overflow-hidden pb-0"
      >
        {!isEmpty && (
          <div className="-mx-4 grid flex-none gap-2 border-line border-b px-4 pb-3">
            <div className="flex items-center gap-2">
              <BehaviorKindToggle kind={kind} onChange={chosen.setKind} />
              <Button
                variant="ghost"
                size="icon"
                aria-label="ویرایش فهرست دلیل‌ها"
                onClick={() => setEditor({ startAdding: false })}
              >
                <Pencil />
              </Button>
            </div>
            <ReasonStrip
              kind={kind}
              reasons={sheet.lists[kind]}
              selected={chosen.selected}
              customText={chosen.customText}
              onToggle={chosen.toggle}
              onCustomText={chosen.writeCustom}
              onDropCustom={chosen.dropCustom}
              onAdd={() => setEditor({ startAdding: true })}
            />
            <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
              <p className="min-w-40 flex-1 text-muted-foreground text-sm leading-relaxed">
                {reason
                  ? `«${reason}» می‌ماند؛ روی نام هر دانش‌آموز بزن.`
                  : "دلیلی انتخاب کن، یا با دکمه‌های مثبت و منفی بی دلیل ثبت کن."}
              </p>
              <Button
                variant="quiet"
                size="sm"
                className={cn(
                  "flex-none",
                  kind === "positive"
                    ? "bg-success-tint text-success-foreground"
                    : "bg-destructive-tint text-destructive-foreground",
                )}
                onClick={sheet.askForAll}
              >
                <Users aria-hidden />
                به همه‌ی حاضران {POINT_TAG[kind]}
              </Button>
            </div>
            {sheet.message && (
              <Notice tone="warning" role="alert">
                {sheet.message}
              </Notice>
            )}
          </div>
        )}
        <div className="-mx-4 min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 pb-4">
          {sheet.isLoading && isEmpty && <RowPlaceholders />}
          {!sheet.isLoading && sheet.isUnread && (
            <ErrorBanner className="mt-2">خطا در بارگذاری دانش‌آموزان</ErrorBanner>
          )}
          {!sheet.isLoading && !sheet.isUnread && isEmpty && <NoStudentsState purpose="ثبت رفتار" />}
          <ol className="rows [--rule-start:40px]">
            {sheet.roster.map((student, place) => (
              <BehaviorSheetRow
                key={student.id}
                student={student}
                displayNumber={String(place + 1)}
                totals={sheet.totals.get(student.id)}
                marked={sheet.mark?.studentId === student.id ? sheet.mark.kind : undefined}
                onName={reason ? () => sheet.addPoint(student.id, kind, reason) : undefined}
                onPoint={(each) => sheet.addPoint(student.id, each, chosen.reasonOf(each))}
              />
            ))}
          </ol>
        </div>
        {sheet.undo && (
          <div
            role="status"
            className="mb-[calc(12px+env(safe-area-inset-bottom))] flex flex-none items-center gap-2 rounded-md bg-toast py-1.5 ps-4 pe-1.5 text-toast-foreground"
          >
            <p className="flex-1 font-medium text-sm">
              به {toPersianDigits(sheet.undo.studentCount)} نفر {POINT_TAG[sheet.undo.kind]} ثبت شد
            </p>
            <Button variant="quiet" size="sm" onClick={sheet.takeBack}>
              <Undo2 className="size-4" />
              برگرداندن
            </Button>
          </div>
        )}
      </ResponsiveSheet>
      <BehaviorReasonEditor
        open={open && editor !== undefined}
        onClose={() => setEditor(undefined)}
        stage={sheet.stage}
        lists={sheet.lists}
        initialKind={kind}
        startAdding={editor?.startAdding ?? false}
        newId={behaviorReasonStore.newReasonId}
        onSave={async (lists) => {
          await sheet.saveLists(lists);
          chosen.keepListed(lists);
        }}
      />
      <BulkPointDialog
        targetCount={sheet.targets?.length}
        pointTag={POINT_TAG[kind]}
        reason={reason}
        isBusy={sheet.isGiving}
        onConfirm={() => sheet.giveToAll(kind, reason)}
        onCancel={sheet.forgetTargets}
      />
    </>
  );
}

function RowPlaceholders() {
  return (
    <div role="status" aria-label="در حال بارگذاری" className="grid gap-2 pt-2">
      {[1, 2, 3, 4, 5].map((row) => (
        <div key={row} className="skeleton h-14" />
      ))}
    </div>
  );
}
