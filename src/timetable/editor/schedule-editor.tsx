import { useRef, useState } from "react";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { SaveBar } from "@/shell/controls/save-bar";
import type { Subject, WeekParity } from "@/store/core/records";
import { isSecondaryGrade } from "@/store/rules/grades";
import { bellsPerDay, editorDisplayParity, type ScheduleGrids } from "@/timetable/model/schedule-grids";
import { OfficialHours } from "./official-hours";
import { RotatingOffConfirmDialog } from "./rotating-off-confirm-dialog";
import { RotationSwitch } from "./rotation-switch";
import { RotationUndoBar } from "./rotation-undo-bar";
import { SecondaryBellsStepper } from "./secondary-bells-stepper";
import { SecondaryScheduleHint } from "./secondary-schedule-hint";
import { SplitWeekNotice } from "./split-week-notice";
import { SuggestedScheduleButton } from "./suggested-schedule-button";
import type { RotatingOffRequest } from "./use-schedule-editor";
import { WeekCards } from "./week-cards";
import { WeekTabs } from "./week-tabs";
import { WeeklyCountWarnings } from "./weekly-count-warnings";

interface ScheduleEditorProps {
  grids: ScheduleGrids;
  subjects: readonly Subject[];
  gradeSubjects: readonly Subject[];
  grade?: number;
  isSaving: boolean;
  error?: string;
  isRotating: boolean;
  currentWeekParity: WeekParity;
  onSetRotating: (on: boolean, week?: WeekParity) => void;
  onUpdate: (week: WeekParity, dayOfWeek: number, lessonOrder: number, subjectId: string) => void;
  onSave: () => void;
  rotatingOffRequest?: RotatingOffRequest;
  onConfirmRotatingOff: () => void;
  onCancelRotatingOff: () => void;
  hasUndo: boolean;
  onUndoRotatingOff: () => void;
}

export function ScheduleEditor(props: ScheduleEditorProps) {
  const { grids, subjects, grade, isSaving, error, isRotating, onSetRotating, onUpdate, onSave } = props;
  const [chosenWeek, setChosenWeek] = useState<WeekParity>("odd");
  const [chosenBells, setChosenBells] = useState<number>();
  const rotationSwitch = useRef<HTMLButtonElement>(null);
  const isSecondary = isSecondaryGrade(grade);
  const week = editorDisplayParity(isRotating, chosenWeek);
  const daily = grade !== undefined && isSecondary ? bellsPerDay(grade, grids, chosenBells) : undefined;
  return (
    <>
      <RotationSwitch
        ref={rotationSwitch}
        isRotating={isRotating}
        onChange={(on) => onSetRotating(on, props.currentWeekParity)}
      >
        {isRotating && "هر دو هفته در تب‌های زیر ویرایش می‌شوند؛ لنگر چرخش از تنظیم اولیه حفظ می‌شود."}
      </RotationSwitch>
      {!isRotating && grade !== undefined && <SplitWeekNotice subjects={subjects} grade={grade} />}
      <SecondaryScheduleHint grade={grade} />
      {daily && <SecondaryBellsStepper grade={grade} {...daily} onChange={setChosenBells} />}
      <OfficialHours subjects={subjects} grade={grade} />
      {isRotating && <WeekTabs grids={grids} week={week} onChange={setChosenWeek} />}
      {grade !== undefined && (
        <WeeklyCountWarnings subjects={subjects} grade={grade} isRotating={isRotating} grids={grids} />
      )}
      <WeekCards
        grid={grids[week]}
        week={isRotating ? week : undefined}
        subjects={subjects}
        storedSubjects={props.gradeSubjects}
        grade={grade}
        bells={daily?.bells}
        onUpdate={(...lesson) => onUpdate(week, ...lesson)}
      />
      <SaveBar className="flex flex-wrap items-stretch gap-2 max-lg:*:grow">
        {error && <ErrorBanner className="w-full">{error}</ErrorBanner>}
        <RotationUndoBar
          isOffered={props.hasUndo}
          disabled={isSaving}
          onUndo={() => {
            rotationSwitch.current?.focus({ preventScroll: true });
            props.onUndoRotatingOff();
          }}
        />
        {!isSecondary && (
          <SuggestedScheduleButton
            grids={grids}
            grade={grade}
            isRotating={isRotating}
            isSaving={isSaving}
            onSetRotating={onSetRotating}
            onUpdate={onUpdate}
            onSave={onSave}
          />
        )}
        <Button size="lg" busy={isSaving} onClick={onSave} className="lg:min-w-64">
          {isSaving ? "در حال ذخیره..." : "ذخیره برنامه"}
        </Button>
      </SaveBar>
      <RotatingOffConfirmDialog
        open={props.rotatingOffRequest !== undefined}
        message={props.rotatingOffRequest?.message ?? ""}
        isSaving={isSaving}
        onConfirm={props.onConfirmRotatingOff}
        onCancel={props.onCancelRotatingOff}
      />
    </>
  );
}
