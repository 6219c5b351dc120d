import { Info } from "lucide-react";
import { Notice } from "@/shell/controls/notice";
import { isSecondaryGrade } from "@/store/rules/grades";

/** Tells the teacher of a secondary class to fill in only lessons of their own. */
export function SecondaryScheduleHint({ grade }: { grade: number | undefined }) {
  if (!isSecondaryGrade(grade)) return null;
  return (
    <Notice tone="info" icon={Info}>
      <p className="font-bold">برنامه‌ی دبیر این کلاس</p>
      <p>
        فقط زنگ‌هایی را بچین که خودت در این کلاس درس می‌دهی؛ بقیه‌ی خانه‌ها خالی می‌مانند. ساعت رسمی هر درس فقط
        راهنماست: زنگ مدرسه‌ها یکی نیست، پس شمار زنگ‌ها سنجیده نمی‌شود.
      </p>
    </Notice>
  );
}
