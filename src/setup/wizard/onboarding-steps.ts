import type { Address } from "@/shell/addresses";
import type { OnboardingMode } from "@/shell/classroom/onboarding-store";

interface OnboardingStep {
  address: Address;
  label: string;
}

/** The first run. */
export const ONBOARDING_STEPS: readonly OnboardingStep[] = [
  { address: "/onboarding", label: "خوش‌آمدگویی" },
  { address: "/onboarding/account", label: "ورود" },
  { address: "/onboarding/teacher", label: "معلم" },
  { address: "/onboarding/classroom", label: "کلاس" },
  { address: "/onboarding/schedule", label: "برنامه" },
  { address: "/onboarding/students", label: "دانش‌آموزان" },
  { address: "/onboarding/review", label: "بررسی" },
];

export const ADD_CLASSROOM_STEPS: readonly OnboardingStep[] = [
  { address: "/onboarding/classroom", label: "کلاس" },
  { address: "/onboarding/schedule", label: "برنامه" },
  { address: "/onboarding/students", label: "دانش‌آموزان" },
  { address: "/onboarding/review", label: "بررسی" },
];

export function stepsOf(mode: OnboardingMode): readonly OnboardingStep[] {
  return mode === "add-classroom" ? ADD_CLASSROOM_STEPS : ONBOARDING_STEPS;
}
