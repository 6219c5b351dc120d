import { GraduationCap } from "lucide-react";
import { useInstalledVersion } from "@/shell/server/use-installed-version";
import { toPersianDigits } from "@/store/rules/digits";
import { NavLink } from "./nav-link";
import { SIDEBAR_ITEMS } from "./navigation";

export function DesktopSidebar() {
  const version = useInstalledVersion();
  return (
    <aside className="fixed inset-y-0 start-0 z-(--z-nav) hidden w-[16rem] flex-col gap-6 overflow-y-auto border-line border-e bg-chrome px-4 py-6 [backdrop-filter:var(--chrome-filter)] lg:flex xl:w-[18rem]">
      <span
        aria-hidden
        className="ms-1 grid size-13 flex-none place-items-center rounded-[18px] bg-primary text-primary-foreground"
      >
        <GraduationCap className="size-6" />
      </span>
      <nav aria-label="ناوبری اصلی">
        <ul className="grid gap-1">
          {SIDEBAR_ITEMS.map((item) => (
            <li key={item.href}>
              <NavLink
                item={item}
                className="group flex min-h-12 items-center gap-3 rounded-md px-3.5 py-1 font-medium text-muted-foreground transition-colors duration-(--dur-quick) hover:bg-muted active:bg-muted-pressed aria-[current]:bg-highlight aria-[current]:font-bold aria-[current]:text-highlight-foreground"
              >
                <item.icon aria-hidden className="group-aria-[current]:stroke-[2.4]" />
                {item.label}
              </NavLink>
            </li>
          ))}
        </ul>
      </nav>
      {version && (
        <p className="mt-auto px-3.5 text-faint-foreground text-xs">نسخه {toPersianDigits(version)}</p>
      )}
    </aside>
  );
}
