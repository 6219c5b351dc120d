import { ClassroomInfoSection } from "@/setup/my-classrooms/classroom-info-section";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ classroom, isSaving, updateClassroom }: SettingsPageState) {
  return (
    classroom && <ClassroomInfoSection classroom={classroom} isSaving={isSaving} onSave={updateClassroom} />
  );
}
