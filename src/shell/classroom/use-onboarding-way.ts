import { useLocation } from "wouter";
import { type Address, linkTo } from "@/shell/addresses";

/**
 * The way through the wizard. Each step's entry in the browser's history says how many steps lie behind it, so that the
 * end can take them all back: from the page after it, the way back leads to what stood before the wizard.
 */
export function useOnboardingWay() {
  const [, navigate] = useLocation();
  return {
    goOn(step: Address): void {
      // The browser would open what takes the place of all steps as far down as the first one was left.
      scrollTo(0, 0);
      navigate(linkTo(step), { state: { stepsBehind: countStepsBehind() + 1 } });
    },

    /** Puts another page in the place of all steps. */
    leaveTo(address: Address): void {
      afterSteps(() => navigate(linkTo(address), { replace: true }));
    },
  };
}

/** The same with a new page load, so that everything starts afresh. */
export function leaveToNewPage(address: "/" | "/home/"): void {
  afterSteps(() => location.replace(address));
}

function countStepsBehind(): number {
  const steps: unknown = history.state?.stepsBehind;
  return typeof steps === "number" ? steps : 0;
}

function afterSteps(leave: () => void): void {
  const steps = countStepsBehind();
  if (steps === 0) {
    leave();
    return;
  }
  const arrive = (event: PopStateEvent) => {
    // The first step must not show for a moment.
    event.stopImmediatePropagation();
    leave();
  };
  window.addEventListener("popstate", arrive, { capture: true, once: true });
  history.go(-steps);
}
