import { ChevronLeft, type LucideIcon } from "lucide-react";
import { type Address, linkTo } from "../addresses";
import { cn } from "./cn";
import { Pressable } from "./pressable";
import type { SubjectColor } from "./subject-colors";

interface PageTileProps {
  icon: LucideIcon;
  tone: SubjectColor;
  title: string;
  description: string;
  /** Where it leads, if not `onClick` asks something first. */
  page?: Address;
  onClick?: () => void;
}

/** One of a page's ways to others, with a few words on what is there. */
export function PageTile({ icon: Icon, tone, title, description, page, onClick }: PageTileProps) {
  return (
    <Pressable
      href={page && linkTo(page)}
      onClick={onClick}
      className="card press flex items-center gap-3.5 p-4 text-start"
    >
      <span className={cn("grid size-12 flex-none place-items-center rounded-md", `cat-${tone}`)}>
        <Icon aria-hidden className="size-6 text-(--cat-vivid)" />
      </span>
      <span className="grid min-w-0 flex-1 gap-0.5">
        <b className="font-bold">{title}</b>
        <span className="text-muted-foreground text-sm">{description}</span>
      </span>
      <ChevronLeft aria-hidden className="flex-none text-muted-foreground" />
    </Pressable>
  );
}
