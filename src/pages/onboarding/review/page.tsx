import { OnboardingWizard } from "@/setup/wizard/onboarding-wizard";
import { ReviewForm } from "@/setup/wizard/review-form";

export default function OnboardingReviewPage() {
  return (
    <OnboardingWizard>
      <ReviewForm />
    </OnboardingWizard>
  );
}
