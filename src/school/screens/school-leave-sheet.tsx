import { refreshActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import type { Classroom, ClassroomSchoolLink } from "@/store/core/records";
import { assertTeacherWriteAllowed, markArchiveMaintenanceTransaction } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { classroomSchoolLinkOf, withUnlinkedAt } from "@/store/rules/school-link";
import { Points } from "@/sync/account/points";
import { schoolNotices } from "../link/school-notices";
import { schoolOfferApi } from "../link/school-offer-api";
import { NOT_STORED, SchoolRefusal } from "./school-refusal";

interface SchoolLeaveSheetProps {
  classroom: Classroom;
  onClose: () => void;
}

export function SchoolLeaveSheet({ classroom, onClose }: SchoolLeaveSheetProps) {
  const { isBusy, error, run } = useWrite();
  const link = classroomSchoolLinkOf(classroom);
  if (!link) return null;

  async function leave(left: ClassroomSchoolLink) {
    if (await run(() => leaveSchool(classroom, left), NOT_STORED)) onClose();
  }

  return (
    <ResponsiveSheet open onClose={onClose} title="قطع پیوند کلاس با مدرسه">
      <div className="wrap-anywhere grid gap-4">
        <h3 className="font-semibold">{`«${classroom.name}» از «${link.organizationName}» جدا شود؟`}</h3>
        <Points
          points={[
            "همه‌ی داده‌ی کلاس (دانش‌آموزان، حضور، ارزشیابی، یادداشت‌ها) نزد تو می‌ماند.",
            "نام و کد ملی دانش‌آموزان دوباره با خودت است و «تغییرات مدرسه» دیگر نمی‌رسد.",
            "فهرست کلاس نزد مدرسه می‌ماند.",
            "این «خروج از حساب» نیست و چیزی از گوشی پاک نمی‌شود.",
          ]}
        />
        {error && <ActionError>{error}</ActionError>}
        <div className="flex gap-2">
          <Button variant="secondary" className="flex-1" disabled={isBusy} onClick={onClose}>
            انصراف
          </Button>
          <Button variant="destructive" className="flex-1" busy={isBusy} onClick={() => void leave(link)}>
            قطع پیوند
          </Button>
        </div>
      </div>
    </ResponsiveSheet>
  );
}

/** The school's server first. A link that it doesn't know any more is cut on the device all the same. */
async function leaveSchool({ id, name }: Classroom, { linkId, organizationName }: ClassroomSchoolLink) {
  assertTeacherWriteAllowed(db.classrooms);
  const result = await schoolOfferApi.leave(linkId);
  if (!result.ok && result.error !== "link_not_found") throw new SchoolRefusal(result.error);
  await db.transaction("rw", db.classrooms, async () => {
    // A classroom of an earlier year can leave its school, too.
    markArchiveMaintenanceTransaction();
    await repositories.classroom.writeSchoolLink(id, (copy) => withUnlinkedAt(copy, now()));
  });
  schoolNotices.add(
    "پیوند مدرسه قطع شد",
    `کلاس «${name}» دیگر به «${organizationName}» وصل نیست. همه‌ی داده‌ی کلاس نزد تو می‌ماند.`,
  );
  await refreshActiveClassroomStore();
}
