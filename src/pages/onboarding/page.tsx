import { OnboardingWelcome } from "@/setup/wizard/onboarding-welcome";
import { OnboardingWizard } from "@/setup/wizard/onboarding-wizard";

export default function OnboardingPage() {
  return (
    <OnboardingWizard>
      <OnboardingWelcome />
    </OnboardingWizard>
  );
}
