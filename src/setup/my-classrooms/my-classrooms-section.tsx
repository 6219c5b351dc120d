import { CalendarPlus, Plus } from "lucide-react";
import { useState } from "react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { ClassroomGroupedList } from "@/shell/classroom/classroom-grouped-list";
import { UnfinishedWorkSheet } from "@/shell/classroom/unfinished-work-sheet";
import { useAddClassroom } from "@/shell/classroom/use-add-classroom";
import { useClassroomSwitch } from "@/shell/classroom/use-classroom-switch";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useLaterView } from "@/shell/use-later-view";
import type { Classroom } from "@/store/core/records";
import { DeletedClassroomsList } from "./deleted-classrooms-list";

const loadUnarchiveSheet = () => import("./unarchive-sheet").then((module) => module.UnarchiveSheet);

/** The teacher's classrooms: another one is a tap away, a further one is added by the wizard, an old one brought back. */
export function MyClassroomsSection() {
  const classroomSwitch = useClassroomSwitch();
  const { activeClassroom, classrooms, canSwitch, isSwitching, error, requestSwitch } = classroomSwitch;
  const addClassroom = useAddClassroom();
  const [unarchiving, setUnarchiving] = useState<Classroom>();
  const UnarchiveSheet = useLaterView(loadUnarchiveSheet, unarchiving !== undefined);
  return (
    <SettingsSection title="کلاس‌های من">
      <ClassroomGroupedList
        classrooms={classrooms}
        activeId={activeClassroom?.id}
        disabled={isSwitching}
        onSelect={canSwitch ? (classroom) => void requestSwitch(classroom) : undefined}
        archivedAction={(classroom) => (
          <Button
            variant="quiet"
            size="sm"
            className="mb-2 ms-15 justify-self-start"
            onClick={() => setUnarchiving(classroom)}
          >
            برگرداندن از بایگانی
          </Button>
        )}
      />
      {error && <ActionError>{error}</ActionError>}
      <Button variant="quiet" className="w-full" onClick={addClassroom}>
        <Plus />
        افزودن کلاس
      </Button>
      <Button asChild variant="quiet" className="w-full">
        <Link href={linkTo("/new-year")}>
          <CalendarPlus />
          شروع سال تحصیلی تازه
        </Link>
      </Button>
      <DeletedClassroomsList />
      {canSwitch && (
        <p className="px-1 text-muted-foreground text-sm">
          برای تعویض، روی کلاس بزن — یا از نام کلاس در بالای صفحه‌ی خانه
        </p>
      )}
      <UnfinishedWorkSheet classroomSwitch={classroomSwitch} />
      {UnarchiveSheet && <UnarchiveSheet classroom={unarchiving} onClose={() => setUnarchiving(undefined)} />}
    </SettingsSection>
  );
}
