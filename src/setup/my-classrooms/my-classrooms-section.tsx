import { Plus } from "lucide-react";
import { ClassroomGroupedList } from "@/shell/classroom/classroom-grouped-list";
import { UnfinishedWorkSheet } from "@/shell/classroom/unfinished-work-sheet";
import { useAddClassroom } from "@/shell/classroom/use-add-classroom";
import { useClassroomSwitch } from "@/shell/classroom/use-classroom-switch";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { SettingsSection } from "@/shell/controls/settings-section";

/** The teacher's classrooms: another one is a tap away, a further one is added by the wizard. */
export function MyClassroomsSection() {
  const classroomSwitch = useClassroomSwitch();
  const { activeClassroom, classrooms, canSwitch, isSwitching, error, requestSwitch } = classroomSwitch;
  const addClassroom = useAddClassroom();
  return (
    <SettingsSection title="کلاس‌های من">
      <ClassroomGroupedList
        classrooms={classrooms}
        activeId={activeClassroom?.id}
        disabled={isSwitching}
        onSelect={canSwitch ? (classroom) => void requestSwitch(classroom) : undefined}
      />
      {error && <ActionError>{error}</ActionError>}
      <Button variant="quiet" className="w-full" onClick={addClassroom}>
        <Plus />
        افزودن کلاس
      </Button>
      {canSwitch && (
        <p className="px-1 text-muted-foreground text-sm">
          برای تعویض، روی کلاس بزن — یا از نام کلاس در بالای صفحه‌ی خانه
        </p>
      )}
      <UnfinishedWorkSheet classroomSwitch={classroomSwitch} />
    </SettingsSection>
  );
}
