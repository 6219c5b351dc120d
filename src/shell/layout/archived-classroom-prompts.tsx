import { Archive } from "lucide-react";
import { isArchivedClassroom, partitionClassrooms } from "@/shell/classroom/active-classroom";
import { UnfinishedWorkSheet } from "@/shell/classroom/unfinished-work-sheet";
import { useClassroomSwitch } from "@/shell/classroom/use-classroom-switch";
import { AcademicYear } from "@/shell/controls/academic-year";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";

interface ArchivedClassroomPromptsProps {
  isExplaining: boolean;
  onExplained: () => void;
}

/** The banner of an archived classroom, and the sheet that explains a refused change. Both lead to a current one. */
export function ArchivedClassroomPrompts({ isExplaining, onExplained }: ArchivedClassroomPromptsProps) {
  const classroomSwitch = useClassroomSwitch();
  const { activeClassroom, classrooms, isSwitching, requestSwitch } = classroomSwitch;

  const target = partitionClassrooms(classrooms).current[0];
  const goToTarget = target && `برو به «${target.name}»`;
  const jump = () => target && void requestSwitch(target);

  return (
    <>
      {activeClassroom && isArchivedClassroom(activeClassroom) && (
        <div className="page pt-[calc(12px+env(safe-area-inset-top))]">
          <div className="grid gap-2">
            <Notice tone="warning" icon={Archive} role="status">
              «{activeClassroom.name}» (<AcademicYear>{activeClassroom.academicYear}</AcademicYear>) بایگانی
              است؛ فقط می‌بینی و چیزی ثبت نمی‌شود.
            </Notice>
            {goToTarget && (
              <Button variant="quiet" className="w-full" aria-disabled={isSwitching} onClick={jump}>
                {goToTarget}
              </Button>
            )}
          </div>
        </div>
      )}
      <ResponsiveSheet open={isExplaining} onClose={onExplained} title="کلاس سال‌های قبل">
        <p className="mb-4 text-muted-foreground">
          این کلاس بایگانی است و فقط‌خواندنی: می‌توانی ببینی، گزارش بگیری و خروجی بگیری، ولی چیزی در آن ثبت یا
          ویرایش نمی‌شود. برای کار امروز به کلاس جاری برو. اگر اشتباهی بایگانی شده، از تنظیمات ← کلاس‌های من
          «برگرداندن از بایگانی» را بزن.
        </p>
        <div className="grid gap-2.5">
          {goToTarget && (
            <Button
              size="lg"
              onClick={() => {
                onExplained();
                jump();
              }}
            >
              {goToTarget}
            </Button>
          )}
          <Button variant="secondary" size="lg" onClick={onExplained}>
            باشه
          </Button>
        </div>
      </ResponsiveSheet>
      <UnfinishedWorkSheet classroomSwitch={classroomSwitch} />
    </>
  );
}
