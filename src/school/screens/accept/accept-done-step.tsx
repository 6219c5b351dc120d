import { CircleCheck } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "@/shell/controls/button";
import { useLiveQuery } from "@/shell/use-live-query";
import { repositories } from "@/store/repositories/repositories";
import { toPersianDigits } from "@/store/rules/digits";
import { classroomSchoolLinkOf } from "@/store/rules/school-link";
import type { AcceptDone } from "../../link/accept-offer";
import { SchoolShareControls } from "../share/school-share-controls";

interface AcceptDoneStepProps {
  outcome: AcceptDone;
  organizationName: string;
  onClose: () => void;
}

export function AcceptDoneStep({ outcome, organizationName, onClose }: AcceptDoneStepProps) {
  const { classroomId, paired, created, schedule } = outcome;
  const { data: linkId } = useLiveQuery(linkOf, [classroomId]);
  const results = [
    paired > 0 && `${toPersianDigits(paired)} دانش‌آموز جفت شد.`,
    created > 0 && `${toPersianDigits(created)} دانش‌آموز از فهرست مدرسه افزوده شد.`,
    "کلاس را از «کلاس‌های من» یا چیپ بالای خانه باز کن.",
  ];
  return (
    <div className="wrap-anywhere grid gap-4">
      <Success>{`کلاس از طرف «${organizationName}» آماده است`}</Success>
      <p>{results.filter(Boolean).join(" ")}</p>
      {schedule && <p>{scheduleText(schedule)}</p>}
      {linkId && <SchoolShareControls linkId={linkId} />}
      <Button className="w-full" onClick={onClose}>
        بستن
      </Button>
    </div>
  );
}

export function Success({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="flex items-start gap-2.5 font-semibold">
      <CircleCheck aria-hidden className="mt-0.5 size-6 flex-none text-success" />
      {children}
    </p>
  );
}

function scheduleText({ written, keptMine }: NonNullable<AcceptDone["schedule"]>): string {
  const result = written
    ? `برنامه‌ی هفتگی: ${toPersianDigits(written)} زنگ در برنامه‌ات ثبت شد.`
    : "برنامه‌ی هفتگی‌ات دست نخورد.";
  return keptMine ? `${result} ${toPersianDigits(keptMine)} زنگ خودت همان ماند.` : result;
}

async function linkOf(classroomId: string): Promise<string | undefined> {
  return classroomSchoolLinkOf(await repositories.classroom.getById(classroomId))?.linkId;
}
