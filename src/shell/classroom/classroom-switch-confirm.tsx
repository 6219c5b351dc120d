import { TriangleAlert } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import type { PendingClassroomSwitch } from "./use-classroom-switch";

interface ClassroomSwitchConfirmProps {
  pending: PendingClassroomSwitch;
  isSwitching: boolean;
  onStay: () => void;
  onSwitch: () => void;
}

/** Asks whether unsaved work may be abandoned. */
export function ClassroomSwitchConfirm({
  pending,
  isSwitching,
  onStay,
  onSwitch,
}: ClassroomSwitchConfirmProps) {
  return (
    <div className="grid gap-4">
      <Notice tone="warning" icon={TriangleAlert} role="alert">
        {pending.warning}
      </Notice>
      <p className="px-1 font-semibold">می‌خواهی به کلاس «{pending.target.name}» بروی؟</p>
      <div className="grid grid-cols-2 gap-2.5">
        <Button variant="outline" aria-disabled={isSwitching} onClick={() => !isSwitching && onStay()}>
          بمان
        </Button>
        <Button busy={isSwitching} aria-disabled={isSwitching} onClick={onSwitch}>
          {isSwitching ? "در حال تعویض..." : "تعویض کن"}
        </Button>
      </div>
    </div>
  );
}
