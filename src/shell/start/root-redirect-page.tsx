import { useEffect } from "react";
import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { isOnboardingCompleted } from "@/shell/is-onboarding-completed";

/** The page of the bare address: it only leads on. */
export function RootRedirectPage() {
  const [, navigate] = useLocation();
  useEffect(() => {
    void isOnboardingCompleted().then((completed) =>
      navigate(linkTo(completed ? "/home" : "/onboarding"), { replace: true }),
    );
  }, [navigate]);
  return null;
}
