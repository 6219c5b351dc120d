import { type ReactNode, useEffect } from "react";
import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { isOnboardingCompleted } from "@/shell/is-onboarding-completed";
import { SyncAccountLayer } from "@/sync/account/sync-account-layer";

/** The frame of every page that the teacher uses after the first run. It has no navigation yet. */
export function InAppLayout({ children }: { children: ReactNode }) {
  const [path, navigate] = useLocation();
  useEffect(() => {
    void isOnboardingCompleted().then((completed) => {
      if (!completed) navigate(linkTo("/onboarding"), { replace: true });
    });
  }, [navigate]);
  return (
    <main key={path}>
      <SyncAccountLayer />
      {children}
    </main>
  );
}
