import { NavLink } from "./nav-link";
import { BOTTOM_NAV_ITEMS } from "./navigation";

/** Floats over a fade of the page colour, in the thumb's reach. */
export function BottomNav() {
  return (
    <nav
      aria-label="ناوبری اصلی"
      className="pointer-events-none fixed inset-x-0 bottom-0 z-(--z-nav) bg-linear-to-t from-55% from-background px-(--chrome-inset) pt-3 pb-[calc(10px+env(safe-area-inset-bottom))] lg:hidden"
    >
      <ul className="pointer-events-auto mx-auto grid min-h-(--nav-height) max-w-xl grid-cols-5 rounded-xl border border-chrome-line bg-chrome p-1 shadow-chrome [backdrop-filter:var(--chrome-filter)]">
        {BOTTOM_NAV_ITEMS.map((item) => (
          <li key={item.href} className="grid min-w-0">
            <NavLink
              item={item}
              className="group grid min-h-13.5 content-center justify-items-center gap-px rounded-lg text-center font-medium text-2xs text-muted-foreground aria-[current]:font-semibold aria-[current]:text-foreground"
            >
              <span className="grid h-7 w-13.5 place-items-center rounded-full transition-colors duration-(--dur-quick) group-active:bg-muted group-aria-[current]:bg-highlight group-aria-[current]:text-highlight-foreground">
                <item.icon aria-hidden className="group-aria-[current]:stroke-[2.4]" />
              </span>
              {item.label}
            </NavLink>
          </li>
        ))}
      </ul>
    </nav>
  );
}
