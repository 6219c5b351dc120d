import { CalendarDays, GraduationCap, type LucideIcon, School, User, Users } from "lucide-react";
import { type ReactNode, useState } from "react";
import { teacherInfoTitleFa } from "@/roster/teacher-noun";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { leaveToNewPage, useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { AcademicYear } from "@/shell/controls/academic-year";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import { branchOf } from "@/store/rules/classrooms";
import { toPersianDigits } from "@/store/rules/digits";
import { branchLabelFa, gradeOrdinalFa } from "@/store/rules/grades";
import { teacherGender, teacherGenderLabel } from "@/store/rules/teacher-gender";
import { OnboardingService } from "../onboarding-service";

/** Shows what the wizard has gathered; only its button makes records of it. */
export function ReviewForm() {
  const { leaveTo } = useOnboardingWay();
  // As they stand at the opening: once saved they are cleared, while this page stays until the next one is there.
  const [drafts] = useState(useOnboardingStore.getState);
  const { mode, teacher, classroom, students, schedule, reset } = drafts;
  const { isBusy, error, run } = useWrite();
  // Until the next page is there nothing may be stored a second time.
  const [isStored, setStored] = useState(false);
  const isSaving = isBusy || isStored;
  const isAdding = mode === "add-classroom";

  async function save() {
    if (!classroom || (!isAdding && !teacher)) {
      leaveTo("/onboarding");
      return;
    }
    const service = new OnboardingService();
    const hasStored = await run(
      () =>
        teacher && !isAdding
          ? service.complete({ teacher, classroom, students, schedule })
          : service.addClassroom({ classroom, students, schedule }),
      () => "ذخیره‌ی اطلاعات ناموفق بود — دوباره تلاش کن",
    );
    setStored(hasStored);
    if (!hasStored) return;
    if (isAdding) {
      // The browser may keep this page for its back button: a second save must find nothing.
      window.addEventListener("pagehide", reset, { once: true });
      leaveToNewPage("/home/");
    } else {
      reset();
      leaveTo("/home");
    }
  }

  return (
    <div className="flex flex-1 flex-col gap-3">
      {!isAdding && (
        <Summary Icon={User} title={teacherInfoTitleFa(classroom?.grade)}>
          <dl>
            <Row label="نام">{teacher?.fullName}</Row>
            <Row label="جنسیت">{teacherGenderLabel(teacherGender(teacher)) ?? "انتخاب نشده"}</Row>
          </dl>
        </Summary>
      )}
      <Summary Icon={School} title="اطلاعات کلاس">
        <dl>
          <Row label="نام کلاس">{classroom?.name}</Row>
          <Row label="پایه">
            {classroom && (
              <span className="inline-flex items-center gap-1.5">
                <GraduationCap className="size-4 text-muted-foreground" />
                {[gradeOrdinalFa(classroom.grade), branchLabelFa(branchOf(classroom))]
                  .filter(Boolean)
                  .join(" — ")}
              </span>
            )}
          </Row>
          <Row label="سال تحصیلی">{classroom && <AcademicYear>{classroom.academicYear}</AcademicYear>}</Row>
        </dl>
      </Summary>
      <Summary Icon={CalendarDays} title="برنامه هفتگی">
        <p className="pt-1">
          <span className="badge badge-success">برنامه هفتگی تنظیم شده است ✓</span>
        </p>
      </Summary>
      <Summary Icon={Users} title="دانش‌آموزان">
        <dl>
          <Row label="تعداد">
            {students.length ? `${toPersianDigits(students.length)} دانش‌آموز` : "بعداً اضافه می‌شود"}
          </Row>
        </dl>
      </Summary>
      <div className="mt-auto grid gap-3 pt-3">
        {error && <ActionError>{error}</ActionError>}
        <Button size="lg" className="w-full" busy={isSaving} onClick={save}>
          {saveLabel(isSaving, isAdding)}
        </Button>
      </div>
    </div>
  );
}

function saveLabel(isSaving: boolean, isAdding: boolean): string {
  if (isSaving) return "در حال ذخیره...";
  return isAdding ? "افزودن کلاس" : "شروع استفاده از دورویک معلم";
}

function Summary({ Icon, title, children }: { Icon: LucideIcon; title: string; children: ReactNode }) {
  return (
    <section className="card p-4">
      <h2 className="mb-1 flex items-center gap-2 font-bold">
        <Icon className="text-primary-ink" />
        {title}
      </h2>
      {children}
    </section>
  );
}

function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex items-baseline justify-between gap-4 py-1">
      <dt className="text-muted-foreground text-sm">{label}</dt>
      <dd className="wrap-anywhere text-end font-semibold">{children}</dd>
    </div>
  );
}
