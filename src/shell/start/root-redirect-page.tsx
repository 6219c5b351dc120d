import { useEffect, useState } from "react";
import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { isOnboardingCompleted } from "@/shell/is-onboarding-completed";
import { FailureScreen, NOT_OPENED } from "./failure-screen";

/** The page of the bare address: it only leads on. */
export function RootRedirectPage() {
  const [, navigate] = useLocation();
  const [isUnread, setUnread] = useState(false);
  useEffect(() => {
    isOnboardingCompleted().then(
      (completed) => navigate(linkTo(completed ? "/home" : "/onboarding"), { replace: true }),
      () => setUnread(true),
    );
  }, [navigate]);
  return isUnread && <FailureScreen>{NOT_OPENED}</FailureScreen>;
}
