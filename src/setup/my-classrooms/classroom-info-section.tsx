import { useEffect, useRef, useState } from "react";
import { ClassroomSchoolBadge } from "@/shell/classroom/classroom-school-badge";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { SettingsSection } from "@/shell/controls/settings-section";
import type { Classroom } from "@/store/core/records";
import { currentAcademicYearStart, formatAcademicYear, yearStartOf } from "@/store/rules/academic-years";
import { archivedAtOf, branchOf, mySubjectIdsOf } from "@/store/rules/classrooms";
import { toPersianDigits } from "@/store/rules/digits";
import { branchLabelFa } from "@/store/rules/grades";
import { ClassroomInfoForm, type ClassroomInfoValues } from "./classroom-info-form";
import { DeleteClassroomSheet } from "./delete-classroom-sheet";

interface ClassroomInfoSectionProps {
  /** The active one. */
  classroom: Classroom;
  isSaving: boolean;
  /** Gives false when nothing was stored. */
  onSave: (values: ClassroomInfoValues) => Promise<boolean>;
}

export function ClassroomInfoSection({ classroom, isSaving, onSave }: ClassroomInfoSectionProps) {
  const [isEditing, setEditing] = useState(false);
  const [isDeleting, setDeleting] = useState(false);
  /** What she typed, until it is stored: after a refused save she goes on from there. */
  const [typed, setTyped] = useState<ClassroomInfoValues>();
  usePendingWork(isEditing, "classroom-info-edit", "ویرایش اطلاعات کلاس");

  // The long form has gone from above what she had scrolled to: she goes on at her class, not at whatever moves up.
  const editButton = useRef<HTMLButtonElement>(null);
  const wasEditing = useRef(false);
  useEffect(() => {
    if (wasEditing.current) editButton.current?.focus();
    wasEditing.current = isEditing;
  }, [isEditing]);

  async function save(values: ClassroomInfoValues) {
    setTyped(values);
    setEditing(false);
    if (await onSave(values)) setTyped(undefined);
  }

  const branch = branchLabelFa(branchOf(classroom));
  return (
    <SettingsSection title="اطلاعات کلاس">
      {isEditing ? (
        <ClassroomInfoForm
          classroom={classroom}
          initial={typed ?? storedValuesOf(classroom)}
          isSaving={isSaving}
          onSave={save}
          onCancel={() => {
            setTyped(undefined);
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
          <Button ref={editButton} variant="quiet" size="sm" onClick={() => setEditing(true)}>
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
      <DeleteClassroomSheet open={isDeleting} classroom={classroom} onClose={() => setDeleting(false)} />
    </SettingsSection>
  );
}

function storedValuesOf(classroom: Classroom): ClassroomInfoValues {
  const mySubjectIds = mySubjectIdsOf(classroom);
  return {
    name: classroom.name,
    grade: classroom.grade,
    academicYear: formatAcademicYear(yearStartOf(classroom) ?? currentAcademicYearStart()),
    branch: branchOf(classroom),
    mySubjectIds: mySubjectIds && [...mySubjectIds],
  };
}
