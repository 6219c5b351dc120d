import { ScheduleForm } from "@/setup/schedule/schedule-form";
import { OnboardingWizard } from "@/setup/wizard/onboarding-wizard";

export default function OnboardingSchedulePage() {
  return (
    <OnboardingWizard>
      <ScheduleForm />
    </OnboardingWizard>
  );
}
