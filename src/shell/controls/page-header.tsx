import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { useLocation } from "wouter";
import { toPersianDigits } from "@/store/rules/digits";
import { usePageTitle } from "../use-page-title";
import { backOrReplace } from "./back-button";
import { Button } from "./button";

interface PageHeaderProps {
  title: string;
  showBack?: boolean;
  /** Buttons or a menu at the end of the bar. */
  action?: ReactNode;
}

/** Stands first in a column of the class `page`. */
export function PageHeader({ title, showBack, action }: PageHeaderProps) {
  const [, navigate] = useLocation();
  usePageTitle(toPersianDigits(title));
  return (
    <header className="frost pointer-events-none sticky top-0 z-55 col-span-full px-(--chrome-inset) pt-[calc(8px+env(safe-area-inset-top))]">
      <div className="pointer-events-auto flex min-h-14 max-w-[1120px] items-center gap-2 p-1.5">
        {showBack && (
          <Button
            variant="secondary"
            size="icon"
            aria-label="بازگشت"
            onClick={() => backOrReplace(navigate, "/home")}
          >
            <ChevronRight />
          </Button>
        )}
        <h1 className="min-w-0 flex-1 text-balance px-1.5 font-extrabold text-xl">
          {toPersianDigits(title)}
        </h1>
        {action}
      </div>
    </header>
  );
}
