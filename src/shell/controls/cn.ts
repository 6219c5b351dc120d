import { type ClassValue, clsx } from "clsx";
import { extendTailwindMerge } from "tailwind-merge";

const merge = extendTailwindMerge<"tall">({
  extend: {
    theme: { ease: ["panel", "sheet"], shadow: ["card", "chrome", "sheet"] },
    classGroups: { tall: [{ tall: [(value: string) => /^\d+$/.test(value)] }] },
    conflictingClassGroups: { h: ["tall"], "min-h": ["tall"], size: ["tall"] },
  },
});

/** Joins class names. Where two set the same property the later one wins, so a caller can change any control. */
export function cn(...parts: ClassValue[]): string {
  return merge(clsx(parts));
}
