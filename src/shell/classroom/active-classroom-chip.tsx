import type { ReactNode } from "react";

/** Names the active classroom and opens the switcher where a switch is offered. For now it is a plain label. */
export function ActiveClassroomChip({ title }: { title: string }): ReactNode {
  return <span className="font-semibold">{title}</span>;
}
