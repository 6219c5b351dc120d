import { Plus } from "lucide-react";
import { Link, useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";

/** The students page's own action, in the thumb's reach. Wide screens have room for it in the page's header. */
export function StudentsFab() {
  const [path] = useLocation();
  if (path !== "/students") return null;
  return (
    <Link
      href={linkTo("/students/new")}
      aria-label="افزودن دانش‌آموز"
      className="press fixed end-5 bottom-[calc(var(--nav-height)+26px+env(safe-area-inset-bottom))] z-(--z-nav) grid size-15 place-items-center rounded-full bg-(image:--action-sheen) bg-primary text-primary-foreground shadow-[0_0_0_5px_var(--background),var(--action-shadow)] lg:hidden in-data-over-nav:hidden"
    >
      <Plus aria-hidden className="size-6 stroke-[2.4]" />
    </Link>
  );
}
