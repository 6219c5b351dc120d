import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { backOrReplace } from "@/shell/controls/back-button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { ScheduleEditor } from "./schedule-editor";
import { useScheduleEditor } from "./use-schedule-editor";

const TITLE = "ویرایش برنامه هفتگی";

export function ScheduleEditPage() {
  const [, navigate] = useLocation();
  const editor = useScheduleEditor();
  usePendingWork(editor.isChanged, "schedule-edit", TITLE);
  return (
    <div className="page">
      <PageHeader title={TITLE} showBack />
      {editor.isLoading ? (
        [1, 2, 3, 4, 5].map((block) => <div key={block} className="skeleton h-24 rounded-lg" />)
      ) : editor.classroomId ? (
        <ScheduleEditor
          {...editor}
          onSetRotating={editor.setRotating}
          onUpdate={editor.updateSlot}
          onSave={() => void editor.save(() => backOrReplace(navigate, linkTo("/schedule")))}
          onConfirmRotatingOff={editor.confirmRotatingOff}
          onCancelRotatingOff={editor.cancelRotatingOff}
          hasUndo={editor.undoGrids !== undefined}
          onUndoRotatingOff={() => void editor.undoRotatingOff()}
        />
      ) : (
        <ErrorBanner>{editor.error}</ErrorBanner>
      )}
    </div>
  );
}
