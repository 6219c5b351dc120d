import { Smartphone } from "lucide-react";
import { useLocation } from "wouter";
import { Button } from "@/shell/controls/button";

export const PHONE_BANNER_BUTTON = "تکمیل حساب";

/**
 * Has a strip of its own above the navigation, on wide screens the foot of the sidebar, so that nothing to tap lies
 * under it. It makes way for a page's own bar, and for the settings, which have the same offer among them.
 */
export function PhoneBanner({ onOpen }: { onOpen: () => void }) {
  const [path] = useLocation();
  if (path === "/settings") return null;
  return (
    <div className="max-lg:clear-of-morning-tiles fixed inset-x-0 bottom-0 z-(--z-nav) flex bg-linear-to-t from-90% from-background px-4 pt-4 pb-[calc(var(--nav-height)+20px+env(safe-area-inset-bottom))] lg:inset-x-auto lg:start-4 lg:bottom-14 lg:bg-none lg:p-0 in-data-over-nav:hidden in-data-save-bar:hidden">
      <Button
        variant="quiet"
        size="sm"
        className="rounded-full border-line shadow-chrome lg:shadow-none"
        onClick={onOpen}
      >
        <Smartphone />
        {PHONE_BANNER_BUTTON}
      </Button>
    </div>
  );
}
