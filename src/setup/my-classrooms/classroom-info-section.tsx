import { useState } from "react";
import type { ClassroomFormValues } from "@/shell/classroom/classroom-schema";
import { ClassroomSchoolBadge } from "@/shell/classroom/classroom-school-badge";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { useLaterView } from "@/shell/use-later-view";
import type { Classroom } from "@/store/core/records";
import { archivedAtOf, branchOf } from "@/store/rules/classrooms";
import { toPersianDigits } from "@/store/rules/digits";
import { branchLabelFa } from "@/store/rules/grades";
import type { ClassroomEdit } from "./classroom-info-form";

const loadDeleteSheet = () =>
  import("./delete-classroom-sheet").then((module) => module.DeleteClassroomSheet);
const loadForm = () => import("./classroom-info-form").then((module) => module.ClassroomInfoForm);

interface ClassroomInfoSectionProps {
  /** The active one. */
  classroom: Classroom;
  isSaving: boolean;
  /** Gives false when nothing was stored. */
  onSave: (values: ClassroomFormValues, opened: ClassroomFormValues) => Promise<boolean>;
}

export function ClassroomInfoSection({ classroom, isSaving, onSave }: ClassroomInfoSectionProps) {
  const [isEditing, setEditing] = useState(false);
  /** What she changed, until it is stored: after a refused save she goes on from there. */
  const [unsaved, setUnsaved] = useState<ClassroomEdit>();
  const ClassroomInfoForm = useLaterView(loadForm, isEditing);
  const [isDeleting, setDeleting] = useState(false);
  const DeleteClassroomSheet = useLaterView(loadDeleteSheet, isDeleting);
  usePendingWork(isEditing, "classroom-info-edit", "ویرایش اطلاعات کلاس");

  // The long form has gone from above what she had scrolled to: she goes on at her class, not at whatever moves up.
  const editButton = useFocusBack(isEditing);

  async function save(edit: ClassroomEdit) {
    setUnsaved(edit);
    setEditing(false);
    if (await onSave(edit.values, edit.opened)) setUnsaved(undefined);
  }

  const branch = branchLabelFa(branchOf(classroom));
  return (
    <SettingsSection title="اطلاعات کلاس">
      {isEditing && ClassroomInfoForm ? (
        <ClassroomInfoForm
          classroom={classroom}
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
          <div className="grid min-w-0 flex-1 grid-cols-1 justify-items-start">
            <b className="wrap-anywhere font-semibold">{classroom.name}</b>
            <span className="text-muted-foreground text-sm">
              پایه {toPersianDigits(classroom.grade)}
              {branch && ` (${branch})`} — {classroom.academicYear}
            </span>
            <ClassroomSchoolBadge classroom={classroom} />
          </div>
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
      {!isEditing && !archivedAtOf(classroom) && (
        <Button
          variant="ghost"
          size="sm"
          className="justify-self-start px-1 text-destructive-foreground"
          onClick={() => setDeleting(true)}
        >
          حذف کلاس
        </Button>
      )}
      {DeleteClassroomSheet && (
        <DeleteClassroomSheet open={isDeleting} classroom={classroom} onClose={() => setDeleting(false)} />
      )}
    </SettingsSection>
  );
}
