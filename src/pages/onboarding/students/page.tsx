import { OnboardingWizard } from "@/setup/wizard/onboarding-wizard";
import { StudentsForm } from "@/setup/wizard/students-form";

export default function OnboardingStudentsPage() {
  return (
    <OnboardingWizard>
      <StudentsForm />
    </OnboardingWizard>
  );
}
