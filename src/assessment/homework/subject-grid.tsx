import { cn } from "@/shell/controls/cn";
import { subjectColorCategory } from "@/shell/controls/subject-colors";
import { subjectIcons } from "@/shell/controls/subject-icons";
import type { Subject } from "@/store/core/records";

interface SubjectGridProps {
  subjects: readonly Subject[];
  onChoose: (subjectId: string) => void;
}

export function SubjectGrid({ subjects, onChoose }: SubjectGridProps) {
  if (subjects.length === 0) {
    return (
      <p className="text-muted-foreground">برای این کلاس درسی نیست؛ «درس‌های من» را در تنظیمات کلاس ببین.</p>
    );
  }
  return (
    <>
      <p className="font-semibold">درس را انتخاب کن</p>
      <ul className="grid grid-cols-3 gap-2">
        {subjects.map(({ id, name, icon, color }) => {
          const Icon = subjectIcons[icon];
          return (
            <li key={id} className="grid">
              <button
                type="button"
                className={cn(
                  "press grid min-h-22 content-center justify-items-center gap-1.5 rounded-md px-1.5 py-2.5 text-center font-semibold text-sm leading-snug",
                  `cat-${subjectColorCategory(color)}`,
                )}
                onClick={() => onChoose(id)}
              >
                {Icon && <Icon aria-hidden className="size-6 text-cat-vivid" />}
                {name}
              </button>
            </li>
          );
        })}
      </ul>
    </>
  );
}
