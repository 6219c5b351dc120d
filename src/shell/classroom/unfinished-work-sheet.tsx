import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { ClassroomSwitchConfirm } from "./classroom-switch-confirm";
import type { ClassroomSwitch } from "./use-classroom-switch";

/** Opens by itself while a switch waits for the teacher's confirmation. For screens that show no switcher of their own. */
export function UnfinishedWorkSheet({ classroomSwitch }: { classroomSwitch: ClassroomSwitch }) {
  const { confirming, isSwitching, cancelSwitch, confirmSwitch } = classroomSwitch;
  return (
    <ResponsiveSheet open={confirming !== undefined} onClose={cancelSwitch} title="کار ناتمام">
      {confirming && (
        <ClassroomSwitchConfirm
          pending={confirming}
          isSwitching={isSwitching}
          onStay={cancelSwitch}
          onSwitch={() => void confirmSwitch(confirming.target)}
        />
      )}
    </ResponsiveSheet>
  );
}
