import { TeacherInfoSection } from "../../teacher-info-section";
import type { SettingsPageState } from "../../use-settings-page";

export function Section({ teacher, classroom, isSaving, updateTeacher }: SettingsPageState) {
  return (
    teacher && (
      <TeacherInfoSection
        teacher={teacher}
        grade={classroom?.grade}
        isSaving={isSaving}
        onSave={updateTeacher}
      />
    )
  );
}
