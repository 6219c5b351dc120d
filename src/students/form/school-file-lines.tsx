import type { SchoolFile } from "@/store/core/records";
import { describeFamilyStatus, joinSpecialNeeds } from "@/store/rules/identity-options";

/** What the school itself registered about a student. The teacher sees it and changes nothing of it. */
export function SchoolFileLines({ file: { familyStatus, specialNeeds } }: { file: SchoolFile }) {
  return (
    <div
      data-school-file
      className="grid justify-items-start gap-1 rounded-md border border-info/35 bg-info-tint px-3.5 py-3 text-info-foreground text-sm"
    >
      <span className="badge bg-info text-on-info">ثبت مدرسه</span>
      {familyStatus && <p>وضعیت خانوادگی: {describeFamilyStatus(familyStatus)}</p>}
      {specialNeeds && <p>ویژگی‌های خاص: {joinSpecialNeeds(specialNeeds)}</p>}
    </div>
  );
}
