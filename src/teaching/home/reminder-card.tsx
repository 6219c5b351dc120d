import type { LucideIcon } from "lucide-react";
import { Link } from "wouter";
import { browserStorage } from "@/platform/storage";
import { SwipeDismissCard } from "./swipe-dismiss-card";

interface ReminderCardProps {
  /** Remembers that the card was put away. */
  storageKey: string;
  icon: LucideIcon;
  href: string;
  title: string;
  detail: string;
}

/** An invitation that comes with the season and can be put away. */
export function ReminderCard({ storageKey, icon: Icon, href, title, detail }: ReminderCardProps) {
  return (
    <SwipeDismissCard
      key={storageKey}
      defaultDismissed={browserStorage.read(storageKey) === "1"}
      onDismiss={() => browserStorage.write(storageKey, "1")}
    >
      <Link href={href} className="flex items-center gap-3 rounded-lg py-3 ps-4">
        <Icon aria-hidden className="text-primary-ink" />
        <span className="grid">
          <span className="font-semibold">{title}</span>
          <span className="text-muted-foreground text-xs">{detail}</span>
        </span>
      </Link>
    </SwipeDismissCard>
  );
}
