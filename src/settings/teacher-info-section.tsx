import { useState } from "react";
import { teacherInfoTitleFa } from "@/roster/teacher-noun";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { useLaterView } from "@/shell/use-later-view";
import type { Teacher } from "@/store/core/records";
import { teacherGender, teacherGenderLabel } from "@/store/rules/teacher-gender";
import type { OpenedTeacher, TeacherFormValues } from "./settings-service";
import type { TeacherEdit } from "./teacher-info-form";

const loadForm = () => import("./teacher-info-form").then((module) => module.TeacherInfoForm);

interface TeacherInfoSectionProps {
  teacher: Teacher;
  grade: number | undefined;
  isSaving: boolean;
  /** Gives false when nothing was stored. */
  onSave: (values: TeacherFormValues, opened: OpenedTeacher) => Promise<boolean>;
}

export function TeacherInfoSection({ teacher, grade, isSaving, onSave }: TeacherInfoSectionProps) {
  const [isEditing, setEditing] = useState(false);
  /** What she changed, until it is stored: after a refused save she goes on from there. */
  const [unsaved, setUnsaved] = useState<TeacherEdit>();
  const TeacherInfoForm = useLaterView(loadForm, isEditing);
  const editButton = useFocusBack(isEditing);
  const gender = teacherGender(teacher);
  const title = teacherInfoTitleFa(grade);
  usePendingWork(isEditing, "teacher-info-edit", `ویرایش ${title}`);

  async function save(values: TeacherFormValues, opened: OpenedTeacher) {
    setUnsaved({ values, opened });
    setEditing(false);
    if (await onSave(values, opened)) setUnsaved(undefined);
  }

  return (
    <SettingsSection title={title}>
      {isEditing && TeacherInfoForm ? (
        <TeacherInfoForm
          teacher={teacher}
          unsaved={unsaved}
          isSaving={isSaving}
          onSave={save}
          onCancel={() => {
            setUnsaved(undefined);
            setEditing(false);
          }}
        />
      ) : (
        <div className="flex items-center gap-3 ps-1">
          <p className="grid min-w-0 flex-1">
            <b className="wrap-anywhere font-semibold">{teacher.fullName}</b>
            <span className="text-muted-foreground text-sm">
              {teacherGenderLabel(gender) ?? "جنسیت را هنوز انتخاب نکرده‌ای"}
            </span>
          </p>
          <Button
            ref={editButton}
            variant="quiet"
            size="sm"
            busy={isEditing}
            onClick={() => setEditing(true)}
          >
            ویرایش
          </Button>
        </div>
      )}
    </SettingsSection>
  );
}
