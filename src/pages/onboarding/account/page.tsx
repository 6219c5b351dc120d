import { OnboardingWizard } from "@/setup/wizard/onboarding-wizard";
import { OnboardingAccountStep } from "@/sync/account/sign-in/onboarding-account-step";

export default function OnboardingAccountPage() {
  return (
    <OnboardingWizard>
      <OnboardingAccountStep />
    </OnboardingWizard>
  );
}
