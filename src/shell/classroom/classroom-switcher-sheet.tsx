import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { showRefusal } from "@/shell/controls/show-refusal";
import { ClassroomGroupedList } from "./classroom-grouped-list";
import { ClassroomSwitchConfirm } from "./classroom-switch-confirm";
import { useClassroomSwitch } from "./use-classroom-switch";

interface ClassroomSwitcherSheetProps {
  open: boolean;
  onClose: () => void;
}

/** Another classroom is one tap away. The sheet stays until the page of that classroom takes its place. */
export function ClassroomSwitcherSheet({ open, onClose }: ClassroomSwitcherSheetProps) {
  const { activeClassroom, classrooms, confirming, isSwitching, error, ...actions } = useClassroomSwitch();

  function close() {
    actions.cancelSwitch();
    actions.clearError();
    onClose();
  }

  return (
    <ResponsiveSheet open={open} onClose={close} title={confirming ? "کار ناتمام" : "کلاس‌های من"}>
      {confirming ? (
        <ClassroomSwitchConfirm
          pending={confirming}
          isSwitching={isSwitching}
          onStay={actions.cancelSwitch}
          onSwitch={() => void actions.confirmSwitch(confirming.target)}
        />
      ) : (
        <div className="grid gap-3">
          <ClassroomGroupedList
            classrooms={classrooms}
            activeId={activeClassroom?.id}
            disabled={isSwitching}
            onSelect={(classroom) => void actions.requestSwitch(classroom, close)}
          />
          {error && (
            <p
              ref={showRefusal}
              role="alert"
              className="px-3 font-medium text-destructive-foreground text-sm"
            >
              {error}
            </p>
          )}
          <p className="px-3 text-muted-foreground text-xs">برای ساخت کلاس تازه: تنظیمات ← کلاس‌های من</p>
        </div>
      )}
    </ResponsiveSheet>
  );
}
