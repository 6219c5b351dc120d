import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ChoiceDialog } from "@/shell/controls/choice-dialog";
import type { WeekParity } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { filledCellsOf, type ScheduleGrids } from "@/timetable/model/schedule-grids";
import { ScheduleTemplateService, type TemplateRow } from "@/timetable/model/schedule-template-service";

interface SuggestedScheduleButtonProps {
  grids: ScheduleGrids;
  grade: number | undefined;
  isRotating: boolean;
  isSaving: boolean;
  onSetRotating: (on: boolean, week?: WeekParity) => void;
  onUpdate: (week: WeekParity, dayOfWeek: number, lessonOrder: number, subjectId: string) => void;
  onSave: () => void;
}

/** Puts the built-in timetable of the grade into the editor and saves it, after a question. */
export function SuggestedScheduleButton({
  grids,
  grade,
  isRotating,
  isSaving,
  onSetRotating,
  onUpdate,
  onSave,
}: SuggestedScheduleButtonProps) {
  const [isPreparing, setPreparing] = useState(false);
  const [message, setMessage] = useState<string>();
  const [suggestion, setSuggestion] = useState<{
    rows: TemplateRow[];
    question: string;
    replaces: boolean;
  }>();

  async function prepare() {
    setMessage(undefined);
    if (grade === undefined) {
      return setMessage("پایه‌ی کلاس مشخص نیست؛ برنامه‌ی پیشنهادی در دسترس نیست.");
    }
    setPreparing(true);
    const rows = await new ScheduleTemplateService().getTemplateForGrade(grade).catch(() => []);
    setPreparing(false);
    const gradeFa = toPersianDigits(grade);
    if (rows.length === 0) return setMessage(`برنامه‌ی پیشنهادی برای پایه‌ی ${gradeFa} موجود نیست`);
    const filled = filledCellsOf(isRotating ? [...grids.odd, ...grids.even] : grids.odd).length;
    setSuggestion({
      rows,
      replaces: filled > 0,
      question: filled
        ? `${toPersianDigits(filled)} زنگ فعلی با برنامه‌ی پیشنهادی جایگزین می‌شود.`
        : `برنامه‌ی پیشنهادی پایه‌ی ${gradeFa} گذاشته شود؟`,
    });
  }

  function accept(rows: readonly TemplateRow[]) {
    setSuggestion(undefined);
    const alternates = rows.some((row) => row.weekParity);
    if (alternates && !isRotating) onSetRotating(true, "odd");
    for (const { dayOfWeek, lessonOrder, subjectId, weekParity } of rows) {
      const weeks = weekParity ? [weekParity] : isRotating ? (["odd", "even"] as const) : (["odd"] as const);
      for (const week of weeks) onUpdate(week, dayOfWeek, lessonOrder, subjectId);
    }
    onSave();
  }

  return (
    <>
      <Button
        variant="quiet"
        busy={isPreparing}
        aria-disabled={isSaving}
        onClick={() => !isSaving && void prepare()}
        className="px-3 text-sm"
      >
        {isPreparing ? "در حال آماده‌سازی..." : "برنامه‌ی پیشنهادی دورویک"}
      </Button>
      {message && (
        <p role="alert" className="order-last w-full text-destructive-foreground text-sm">
          {message}
        </p>
      )}
      <ChoiceDialog
        open={suggestion !== undefined}
        title="برنامه‌ی پیشنهادی دورویک"
        message={suggestion?.question ?? ""}
        onCancel={() => setSuggestion(undefined)}
        showCloseButton={false}
      >
        <Button
          variant={suggestion?.replaces ? "destructive" : "default"}
          disabled={isSaving}
          onClick={() => suggestion && accept(suggestion.rows)}
        >
          {suggestion?.replaces ? "جایگزین می‌کنم" : "گذاشتن برنامه"}
        </Button>
        <Button variant="secondary" disabled={isSaving} onClick={() => setSuggestion(undefined)}>
          انصراف
        </Button>
      </ChoiceDialog>
    </>
  );
}
