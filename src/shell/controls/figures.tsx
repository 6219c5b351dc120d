import type { LucideIcon } from "lucide-react";
import { toPersianDigits } from "@/store/rules/digits";
import { cn } from "./cn";

const TONES = {
  success: "text-success-foreground",
  warning: "text-warning-foreground",
  destructive: "text-destructive-foreground",
  info: "text-info-foreground",
};

const LOOKS = {
  /** The word under its figure. */
  stacked: {
    cell: "flex flex-col-reverse items-center justify-end px-1 text-center",
    value: "text-2xl",
  },
  /** Beside it, where a list should begin soon; in a narrow `@container` with large text under it again. */
  inline: {
    cell: "flex flex-row-reverse items-baseline justify-center gap-x-1.5 px-1 @max-[16em]:flex-col-reverse @max-[16em]:items-center",
    value: "text-xl",
  },
  /** With an icon, for many figures in several rows. */
  table: {
    cell: "flex flex-col-reverse justify-end px-3.5 py-3",
    value: "flex items-center gap-2.5 text-2xl",
  },
};

interface Figure {
  label: string;
  value: number | string;
  /** Only for a figure that means something. */
  tone?: keyof typeof TONES | undefined;
  icon?: LucideIcon;
}

interface FiguresProps {
  figures: readonly Figure[];
  look?: keyof typeof LOOKS;
  /** "grid-flow-row grid-cols-2" makes rows of them. */
  className?: string;
}

/** Counts that belong together, side by side in a card. */
export function Figures({ figures, look = "stacked", className }: FiguresProps) {
  const { cell, value: valueLook } = LOOKS[look];
  return (
    <dl className={cn("cells", className)}>
      {figures.map(({ label, value, tone, icon: Icon }) => (
        <div key={label} className={cell}>
          <dt className="text-muted-foreground text-xs">{label}</dt>
          <dd className={cn("font-extrabold", valueLook, tone && TONES[tone])}>
            {Icon && <Icon aria-hidden className="text-primary-ink" />}
            {toPersianDigits(value)}
          </dd>
        </div>
      ))}
    </dl>
  );
}
