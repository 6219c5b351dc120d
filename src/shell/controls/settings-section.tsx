import type { ReactNode } from "react";
import { SectionHeading } from "./section-heading";

interface SettingsSectionProps {
  title: string;
  /** A status badge at the end of the title row. */
  badge?: ReactNode;
  /** For options drawn as tiles, which need no card around them. */
  bare?: boolean;
  children: ReactNode;
}

export function SettingsSection({ title, badge, bare = false, children }: SettingsSectionProps) {
  return (
    <section className="grid gap-1.5">
      <SectionHeading end={badge}>{title}</SectionHeading>
      <div className={bare ? "grid gap-2.5" : "card grid gap-2.5 p-3"}>{children}</div>
    </section>
  );
}
