import type { ReactNode } from "react";
import { Link, useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { isActiveItem, type NavItem } from "./navigation";

interface NavLinkProps {
  item: NavItem;
  className: string;
  children: ReactNode;
}

/** The active entry is marked as the current page, and its icon is drawn more strongly. */
export function NavLink({ item, className, children }: NavLinkProps) {
  const [path] = useLocation();
  return (
    <Link
      href={linkTo(item.href)}
      // A second tap on the same place must not need a second step back.
      replace={path === item.href}
      aria-current={isActiveItem(item, path) ? "page" : undefined}
      className={className}
    >
      {children}
    </Link>
  );
}
