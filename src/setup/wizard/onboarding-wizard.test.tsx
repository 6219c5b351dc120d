import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { applyFontScale } from "@/shell/look/font-scale";
import { render } from "@/testing/render";
import { OnboardingWizard } from "./onboarding-wizard";
import { ReviewForm } from "./review-form";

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

test("no step is wider than a small phone with large letters, whatever the class is called", async () => {
  const [width, height] = [innerWidth, innerHeight];
  onTestFinished(async () => {
    applyFontScale(1);
    await page.viewport(width, height);
  });
  await page.viewport(320, 568);
  applyFontScale(1.3);
  useOnboardingStore
    .getState()
    .setClassroom({ name: "۱۲۳۴۵۶۷۸۹۰".repeat(4), grade: 3, academicYear: "۱۴۰۵-۱۴۰۶" });
  for (const path of ["/onboarding/students", "/onboarding/review"]) {
    const { rerender } = render(
      <Router hook={memoryLocation({ path }).hook}>
        <OnboardingWizard>{path.endsWith("review") && <ReviewForm />}</OnboardingWizard>
      </Router>,
    );
    const left = Math.min(
      ...[...document.querySelectorAll("header *, dd")].map((part) => part.getBoundingClientRect().left),
    );
    expect(left, path).toBeGreaterThanOrEqual(0);
    rerender(null);
  }
});
