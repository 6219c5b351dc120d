import { type ReactNode, useEffect, useLayoutEffect } from "react";
import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { isOnboardingCompleted } from "@/shell/is-onboarding-completed";
import { SyncAccountLayer } from "@/sync/account/sync-account-layer";
import { BottomNav } from "./bottom-nav";
import { ClassroomScope } from "./classroom-scope";
import { ConnectivityToast } from "./connectivity-toast";
import { DesktopSidebar } from "./desktop-sidebar";
import { keepFocusNear } from "./keep-focus-near";
import { StudentsFab } from "./students-fab";
import { SyncBanners } from "./sync-banners";
import { ToastFrame } from "./toast";

/** The frame of every page that the teacher uses after the first run. It stays while one page follows another. */
export function InAppLayout({ children }: { children: ReactNode }) {
  const [, navigate] = useLocation();
  useEffect(() => {
    const lead = (completed: boolean) => {
      if (!completed) navigate(linkTo("/onboarding"), { replace: true });
    };
    // Where the settings can't be read the page says so itself: a first run would give her a second class.
    isOnboardingCompleted().then(lead, () => undefined);
  }, [navigate]);
  useEffect(keepFocusNear, []);
  return (
    <ScrollToTop>
      <SyncAccountLayer />
      <SyncBanners />
      <ClassroomScope>{children}</ClassroomScope>
    </ScrollToTop>
  );
}

/** Every page begins at its top, the one before on the way back too. Another query is still the same page. */
function ScrollToTop({ children }: { children: ReactNode }) {
  const [path] = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the path is what the effect answers to
  useLayoutEffect(() => void scrollTo(0, 0), [path]);
  return <ShellFrame>{children}</ShellFrame>;
}

function ShellFrame({ children }: { children: ReactNode }) {
  const [path] = useLocation();
  return (
    <ToastFrame>
      <div aria-hidden className="glow fixed inset-x-0 top-0 -z-10 h-screen" />
      <ConnectivityToast />
      <DesktopSidebar />
      <div className="pb-[calc(9.25rem+env(safe-area-inset-bottom))] lg:ps-[16rem] lg:pb-8 xl:ps-[18rem]">
        <main key={path} className="overflow-x-clip">
          {children}
          <StudentsFab />
        </main>
      </div>
      <BottomNav />
    </ToastFrame>
  );
}
