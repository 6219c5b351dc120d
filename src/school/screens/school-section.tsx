import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { SettingsSection } from "@/shell/controls/settings-section";
import { classroomSchoolLinkOf } from "@/store/rules/school-link";
import { useSchoolOffers } from "../link/use-school-offers";
import { SchoolLinkedClassroomsList } from "./school-linked-classrooms-list";
import { SchoolOfferCards } from "./school-offer-cards";

/** All that ties the teacher's classrooms to schools. */
export function SchoolSection() {
  const { offers } = useSchoolOffers();
  const { classrooms } = useActiveClassroom();
  const isEmpty = !offers.length && !classrooms.some((classroom) => classroomSchoolLinkOf(classroom));
  return (
    <SettingsSection title="مدرسه" bare>
      <SchoolOfferCards />
      <SchoolLinkedClassroomsList />
      {isEmpty && (
        <p className="px-1 text-muted-foreground text-sm">وقتی مدرسه‌ای کلاسی به تو بدهد، اینجا می‌آید.</p>
      )}
    </SettingsSection>
  );
}
