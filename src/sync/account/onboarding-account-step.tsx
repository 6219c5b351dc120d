import type { ReactNode } from "react";

/** The first run's step that binds a phone number or goes on without an account. Draws nothing yet. */
export function OnboardingAccountStep(): ReactNode {
  return null;
}
