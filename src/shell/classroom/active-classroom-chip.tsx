import { Building2, ChevronDown } from "lucide-react";
import { useId, useState } from "react";
import { useLaterView } from "@/shell/use-later-view";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import { useActiveClassroom } from "./use-active-classroom";

const loadSheet = () => import("./classroom-switcher-sheet").then((module) => module.ClassroomSwitcherSheet);

/** Names the active classroom and opens the switcher where there is a choice. */
export function ActiveClassroomChip({ title }: { title: string }) {
  const { classroom, canSwitch } = useActiveClassroom();
  const [isOpen, setOpen] = useState(false);
  const SwitcherSheet = useLaterView(loadSheet, isOpen);
  const name = useId();

  const content = (
    <>
      {isSchoolLinkActive(classroomSchoolLinkOf(classroom)) && (
        <Building2 role="img" aria-label="از طرف مدرسه" className="size-4 text-info-foreground" />
      )}
      <span id={name} className="wrap-break-word line-clamp-2 leading-tight">
        {title}
      </span>
    </>
  );
  if (!canSwitch) return <span className="chip min-w-0 max-w-[45vw] sm:max-w-xs">{content}</span>;
  return (
    <>
      <button
        type="button"
        aria-label="تعویض کلاس"
        aria-describedby={name}
        aria-haspopup="dialog"
        className="chip press touch-area min-w-0 max-w-[45vw] font-semibold sm:max-w-xs"
        onClick={() => setOpen(true)}
      >
        {content}
        <ChevronDown aria-hidden className="size-4" />
      </button>
      {SwitcherSheet && <SwitcherSheet open={isOpen} onClose={() => setOpen(false)} />}
    </>
  );
}
