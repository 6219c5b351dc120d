import { type ReactNode, type Ref, useId } from "react";
import { cn } from "./cn";
import { SectionHeading } from "./section-heading";

interface SettingsSectionProps {
  ref?: Ref<HTMLElement>;
  title: string;
  /** A status badge at the end of the title row. */
  badge?: ReactNode;
  /** For options drawn as tiles, which need no card around them. */
  bare?: boolean;
  /** For what can't be undone. */
  isGrave?: boolean;
  children: ReactNode;
}

export function SettingsSection({
  ref,
  title,
  badge,
  bare = false,
  isGrave = false,
  children,
}: SettingsSectionProps) {
  const id = useId();
  return (
    <section
      ref={ref}
      aria-labelledby={id}
      className={cn("grid grid-cols-1 gap-1.5", isGrave && "[&>header]:text-destructive-foreground")}
    >
      <SectionHeading id={id} end={badge}>
        {title}
      </SectionHeading>
      <div className={cn("grid grid-cols-1 gap-2.5", !bare && "card p-3", isGrave && "border-destructive")}>
        {children}
      </div>
    </section>
  );
}
