import { ArrowLeft, type LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { type Press, Pressable } from "./pressable";

interface LeadButtonProps extends Press {
  icon: LucideIcon;
  children: ReactNode;
}

/** The one thing that the teacher most likely wants next, louder than all else: once a page at most. */
export function LeadButton({ icon: Icon, children, ...press }: LeadButtonProps) {
  return (
    <Pressable
      {...press}
      className="press flex min-h-17 w-full items-center gap-3.5 rounded-lg bg-(image:--action-sheen) bg-primary py-2.5 ps-3 pe-4.5 text-start font-bold text-lg text-primary-foreground shadow-(--action-shadow)"
    >
      <span className="grid size-11 flex-none place-items-center rounded-md bg-highlight text-highlight-foreground">
        <Icon aria-hidden className="size-6" />
      </span>
      <span className="min-w-0 flex-1">{children}</span>
      <ArrowLeft aria-hidden />
    </Pressable>
  );
}
