import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { useOnboardingStore } from "./onboarding-store";

/** Opens the wizard for one more classroom. */
export function useAddClassroom(): () => void {
  const [, navigate] = useLocation();
  return () => {
    const { reset, setMode } = useOnboardingStore.getState();
    reset();
    setMode("add-classroom");
    navigate(linkTo("/onboarding/classroom"));
  };
}
