import { CalendarDays, Milestone } from "lucide-react";
import { useState } from "react";
import type { NextSchoolDayPreview } from "@/lessons/lesson-today-service";
import { CopyButton } from "@/shell/controls/copy-button";
import { Fold } from "@/shell/controls/fold";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import { subjectIcons } from "@/shell/controls/subject-icons";
import { toPersianDigits } from "@/store/rules/digits";
import { chipClass, MaterialChips } from "./material-chips";
import { occasionNames } from "./occasion-names";

const COPIED_MS = 2000;

/** What the next school day needs: a line while it is folded, lessons and materials when it is open. */
export function NextSchoolDayCard({ data }: { data: NextSchoolDayPreview }) {
  const { dayLabel, displayDate, lessons, occasions, teacherMaterials, studentMaterials } = data;
  const [isListOpen, setListOpen] = useState(false);
  const materialCount = teacherMaterials.length + studentMaterials.length;
  const summary = [
    lessons.length > 0 && `${toPersianDigits(lessons.length)} جلسه`,
    materialCount > 0 && `${toPersianDigits(materialCount)} وسیله`,
  ].filter(Boolean);

  return (
    <>
      <Fold
        icon={CalendarDays}
        title={
          <span className="grid">
            برنامه‌ی {dayLabel}
            {summary.length > 0 && (
              <span className="font-normal text-muted-foreground text-xs">{summary.join(" · ")}</span>
            )}
          </span>
        }
        end={<span className="font-normal text-muted-foreground text-xs">{displayDate}</span>}
      >
        <div className="grid gap-4">
          {occasions.length > 0 && (
            <p className="flex items-start gap-2 text-sm">
              <Milestone aria-hidden className="text-primary-ink" />
              {occasionNames(occasions)}
            </p>
          )}
          {lessons.length > 0 && (
            <ul className="flex flex-wrap gap-2">
              {lessons.map(({ scheduleId, subjectName, subjectColor, subjectIcon }) => {
                const Icon = subjectIcons[subjectIcon];
                return (
                  <li key={scheduleId} className={chipClass}>
                    {Icon && (
                      <Icon aria-hidden className="size-4" style={{ color: subjectColorVar(subjectColor) }} />
                    )}
                    {subjectName}
                  </li>
                );
              })}
            </ul>
          )}
          {materialCount > 0 && (
            <section className="grid gap-3">
              <header className="flex items-center gap-2">
                <h3 className="grow font-semibold text-sm">وسایل پیشنهادی برای {dayLabel}</h3>
                {studentMaterials.length > 0 && (
                  <CopyButton
                    variant="quiet"
                    size="sm"
                    label="کپی"
                    text={materialsText(dayLabel, studentMaterials)}
                    saysSoFor={COPIED_MS}
                  />
                )}
              </header>
              <MaterialGroups {...data} onShowAll={() => setListOpen(true)} />
            </section>
          )}
        </div>
      </Fold>
      <ResponsiveSheet
        open={isListOpen}
        onClose={() => setListOpen(false)}
        title={`تمام وسایل برای ${dayLabel}`}
        bodyClassName="grid gap-4"
      >
        <MaterialGroups {...data} />
      </ResponsiveSheet>
    </>
  );
}

type MaterialGroupsProps = Pick<NextSchoolDayPreview, "teacherMaterials" | "studentMaterials"> & {
  /** Without it all are shown. */
  onShowAll?: () => void;
};

function MaterialGroups({ teacherMaterials, studentMaterials, onShowAll }: MaterialGroupsProps) {
  const groups = [
    { title: "معلم می‌آورد", items: teacherMaterials },
    { title: "دانش‌آموز می‌آورد", items: studentMaterials },
  ];
  return groups
    .filter(({ items }) => items.length > 0)
    .map(({ title, items }) => (
      <div key={title} className="grid gap-2">
        <h4 className="text-muted-foreground text-xs">{title}</h4>
        <MaterialChips items={items} showAll={!onShowAll} onToggle={onShowAll} />
      </div>
    ));
}

function materialsText(dayLabel: string, materials: readonly string[]): string {
  return [`وسایل لازم برای ${dayLabel}:`, ...materials.map((material) => `• ${material}`)].join("\n");
}
