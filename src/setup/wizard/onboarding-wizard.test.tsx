import { expect, test } from "vitest";
import { render } from "@/testing/render";
import { OnboardingWizard } from "./onboarding-wizard";

test("a step begins at its top, however far down the page before it was left", () => {
  const step = (
    <OnboardingWizard>
      <p style={{ height: 3000 }}>گام</p>
    </OnboardingWizard>
  );
  const { rerender } = render(step);
  scrollTo(0, 500);
  rerender(<div style={{ height: 3000 }} />);
  expect(scrollY).toBe(500);
  rerender(step);
  expect(scrollY).toBe(0);
});
