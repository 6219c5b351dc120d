import {
  BookOpen,
  Calendar,
  ChartNoAxesColumn,
  House,
  type LucideIcon,
  Settings,
  Sparkles,
  UsersRound,
} from "lucide-react";
import type { Address } from "@/shell/addresses";

export interface NavItem {
  href: Address;
  label: string;
  icon: LucideIcon;
  /** Whether the entry also stands for every address that begins with its own. */
  matchPrefix: boolean;
  additionalPrefixes?: readonly string[];
}

/** Adding, showing and editing a student belong to the class too. */
const STUDENT_PAGES = ["/student"] as const;

/** Top to bottom. */
export const SIDEBAR_ITEMS: readonly NavItem[] = [
  { href: "/home", label: "خانه", icon: House, matchPrefix: true },
  {
    href: "/students",
    label: "دانش‌آموزان",
    icon: UsersRound,
    matchPrefix: true,
    additionalPrefixes: STUDENT_PAGES,
  },
  { href: "/schedule", label: "برنامه هفتگی", icon: Calendar, matchPrefix: true },
  { href: "/reports", label: "گزارش‌ها", icon: ChartNoAxesColumn, matchPrefix: true },
  { href: "/ai-hub", label: "دستیار هوشمند", icon: Sparkles, matchPrefix: true },
  { href: "/settings", label: "تنظیمات", icon: Settings, matchPrefix: true },
];

/** Right to left. */
export const BOTTOM_NAV_ITEMS: readonly NavItem[] = [
  {
    href: "/students",
    label: "کلاس",
    icon: UsersRound,
    matchPrefix: true,
    additionalPrefixes: STUDENT_PAGES,
  },
  { href: "/reports", label: "گزارش", icon: ChartNoAxesColumn, matchPrefix: true },
  { href: "/home", label: "خانه", icon: House, matchPrefix: true },
  { href: "/schedule", label: "برنامه", icon: BookOpen, matchPrefix: true },
  { href: "/settings", label: "تنظیمات", icon: Settings, matchPrefix: true },
];

export function isActiveItem({ href, matchPrefix, additionalPrefixes = [] }: NavItem, path: string): boolean {
  if (!matchPrefix) return path === href;
  return [href, ...additionalPrefixes].some((prefix) => path.startsWith(prefix));
}
