import { ClassroomForm } from "@/setup/classroom/classroom-form";
import { OnboardingWizard } from "@/setup/wizard/onboarding-wizard";

export default function OnboardingClassroomPage() {
  return (
    <OnboardingWizard>
      <ClassroomForm />
    </OnboardingWizard>
  );
}
