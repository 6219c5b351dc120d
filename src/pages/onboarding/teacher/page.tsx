import { OnboardingWizard } from "@/setup/wizard/onboarding-wizard";
import { TeacherForm } from "@/setup/wizard/teacher-form";

export default function OnboardingTeacherPage() {
  return (
    <OnboardingWizard>
      <TeacherForm />
    </OnboardingWizard>
  );
}
