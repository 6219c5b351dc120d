import { CalendarDays, CircleCheck } from "lucide-react";
import { useRef, useState } from "react";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import type { WeekParity } from "@/store/core/records";
import { isSecondaryGrade } from "@/store/rules/grades";
import { OfficialHours } from "@/timetable/editor/official-hours";
import { RotatingOffConfirmDialog } from "@/timetable/editor/rotating-off-confirm-dialog";
import { RotationSwitch } from "@/timetable/editor/rotation-switch";
import { RotationUndoBar } from "@/timetable/editor/rotation-undo-bar";
import { SecondaryBellsStepper } from "@/timetable/editor/secondary-bells-stepper";
import { SecondaryScheduleHint } from "@/timetable/editor/secondary-schedule-hint";
import { SplitWeekNotice } from "@/timetable/editor/split-week-notice";
import { WeekCards } from "@/timetable/editor/week-cards";
import { WeekTabs } from "@/timetable/editor/week-tabs";
import { WeeklyCountWarnings } from "@/timetable/editor/weekly-count-warnings";
import { bellsPerDay, editorDisplayParity, rotatedOffDialogText } from "@/timetable/model/schedule-grids";
import { formatSessionsFa } from "@/timetable/model/weekly-hours";
import { useScheduleDraft } from "./use-schedule-draft";

/** The week is filled in before the teacher looks; the editor is there for whoever wants another one. */
export function ScheduleForm() {
  const { goOn } = useOnboardingWay();
  const draft = useScheduleDraft();
  const { classroom, subjects, grids, isRotating, isUnplanned } = draft;
  const grade = classroom?.grade;
  const [viewedWeek, setViewedWeek] = useState<WeekParity>("odd");
  const [chosenBells, setChosenBells] = useState<number>();
  const [isOpened, setOpened] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const rotationSwitch = useRef<HTMLButtonElement>(null);
  /** Where the keyboard goes on when the pressed button goes away. */
  const goOnAtSwitch = () => rotationSwitch.current?.focus({ preventScroll: true });
  const week = editorDisplayParity(isRotating, viewedWeek);
  const daily =
    grade !== undefined && isSecondaryGrade(grade) ? bellsPerDay(grade, grids, chosenBells) : undefined;

  function setRotating(on: boolean) {
    if (on) draft.switchOn();
    else if (draft.losesLessons(viewedWeek)) setAsking(true);
    else draft.switchOff(viewedWeek);
  }

  return (
    <div className="flex flex-1 flex-col gap-3">
      <RotationSwitch ref={rotationSwitch} isRotating={isRotating} onChange={setRotating} />
      {draft.error && <ErrorBanner>{draft.error}</ErrorBanner>}
      {!isOpened && !draft.error && (
        <section className="card grid justify-items-center gap-2 p-5 text-center">
          <CircleCheck className="size-8 text-success-foreground" />
          <h2 className="font-bold text-lg">برنامه هفتگی تنظیم شد</h2>
          {!isUnplanned && (
            <>
              <p className="text-muted-foreground text-sm">
                بر اساس برنامه رسمی این پایه به‌صورت خودکار چیده شد
              </p>
              <Button
                variant="quiet"
                className="mt-1"
                onClick={() => {
                  goOnAtSwitch();
                  setOpened(true);
                }}
              >
                <CalendarDays />
                نمایش و ویرایش برنامه
              </Button>
            </>
          )}
        </section>
      )}
      {(isOpened || isUnplanned) && (
        <>
          <SecondaryScheduleHint grade={grade} />
          {daily && <SecondaryBellsStepper grade={grade} {...daily} onChange={setChosenBells} />}
          {grade !== undefined && (
            <WeeklyCountWarnings
              subjects={subjects}
              grade={grade}
              isRotating={isRotating}
              grids={grids}
              describe={({ required }) => ` (باید ${formatSessionsFa(required)} جلسه باشد)`}
            />
          )}
          {!isRotating && grade !== undefined && <SplitWeekNotice subjects={subjects} grade={grade} />}
          <OfficialHours subjects={subjects} grade={grade} open />
          {isRotating && <WeekTabs grids={grids} week={week} onChange={setViewedWeek} />}
          <WeekCards
            grid={grids[week]}
            week={isRotating ? week : undefined}
            subjects={subjects}
            grade={grade}
            bells={daily?.bells}
            onUpdate={(...lesson) => draft.update(week, ...lesson)}
          />
        </>
      )}
      <div className="mt-auto grid gap-3 pt-2">
        <RotationUndoBar
          isOffered={draft.canUndo}
          onUndo={() => {
            goOnAtSwitch();
            draft.undoSwitchOff();
          }}
        />
        <Button size="lg" className="w-full" onClick={() => goOn("/onboarding/students")}>
          ادامه
        </Button>
      </div>
      <RotatingOffConfirmDialog
        open={isAsking}
        message={rotatedOffDialogText(grids, viewedWeek)}
        isSaving={false}
        onCancel={() => setAsking(false)}
        onConfirm={() => {
          setAsking(false);
          draft.switchOff(viewedWeek);
        }}
      />
    </div>
  );
}
