import { ChevronRight } from "lucide-react";
import { type ReactNode, useLayoutEffect } from "react";
import { useLocation } from "wouter";
import { addressOf } from "@/shell/addresses";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { useFocusOnward } from "@/shell/controls/use-focus-onward";
import { usePageTitle } from "@/shell/use-page-title";
import { toPersianDigits } from "@/store/rules/digits";
import { stepsOf } from "./onboarding-steps";
import { OnboardingThemeChooser } from "./onboarding-theme-chooser";

/** The frame around every step: where the teacher is, the way back, and the theme. */
export function OnboardingWizard({ children }: { children: ReactNode }) {
  const mode = useOnboardingStore((store) => store.mode);
  const [path] = useLocation();
  const steps = stepsOf(mode);
  const place = steps.findIndex(({ address }) => address === addressOf(path));
  const current = Math.max(place, 0);
  const step = useFocusOnward<HTMLElement>();
  usePageTitle(steps[current]?.label);
  // Every step is a page of its own, which begins at its top.
  useLayoutEffect(() => void scrollTo(0, 0), []);

  return (
    <div className="glow min-h-view">
      <div className="mx-auto flex min-h-view max-w-xl flex-col px-4 pt-[calc(12px+env(safe-area-inset-top))] pb-[calc(24px+env(safe-area-inset-bottom))]">
        <header className="grid gap-3 pb-5">
          <div className="flex flex-wrap items-center gap-3">
            {(place !== 0 || mode === "add-classroom") && (
              <Button variant="secondary" size="icon" aria-label="بازگشت" onClick={() => history.back()}>
                <ChevronRight />
              </Button>
            )}
            <div className="flex-1">
              <p className="text-muted-foreground text-xs">
                مرحله {toPersianDigits(current + 1)} از {toPersianDigits(steps.length)}
              </p>
              <h1 className="font-extrabold text-xl">{steps[current]?.label}</h1>
            </div>
            <OnboardingThemeChooser />
          </div>
          <div aria-hidden className="flex gap-1.5">
            {steps.map(({ address }, index) => (
              <span
                key={address}
                className={cn(
                  "h-1.5 w-3.5 rounded-full bg-muted-pressed",
                  index < current && "bg-primary-ink",
                  index === current && "w-10.5 bg-highlight shadow-[inset_0_0_0_1px_rgb(0_0_0/0.12)]",
                )}
              />
            ))}
          </div>
        </header>
        <main ref={step} tabIndex={-1} className="flex flex-1 flex-col outline-none">
          {children}
        </main>
      </div>
    </div>
  );
}
