import { Bug, Info, type LucideIcon, ShieldCheck, Sparkles, Zap } from "lucide-react";
import { cn } from "@/shell/controls/cn";
import type { ChangeKind, ReleaseNotes } from "./release-notes";

const SIGNS: Record<ChangeKind, [icon: LucideIcon, tone: string]> = {
  new: [Sparkles, "text-primary-ink"],
  fix: [Bug, "text-warning-foreground"],
  improve: [Zap, "text-info-foreground"],
  secure: [ShieldCheck, "text-success-foreground"],
  note: [Info, "text-muted-foreground"],
};

export function ReleaseNotesList({ items }: { items: ReleaseNotes["items"] }) {
  return (
    <ul className="grid gap-2 text-start text-sm">
      {items.map(({ kind, text }) => {
        const [Icon, tone] = SIGNS[kind];
        return (
          <li key={text} className="flex items-start gap-2.5">
            <Icon aria-hidden className={cn("mt-0.5", tone)} />
            {text}
          </li>
        );
      })}
    </ul>
  );
}
