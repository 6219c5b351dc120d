import { cn } from "./cn";

interface SegmentTabsProps<Id extends string> {
  /** What is chosen among, for screen readers. */
  label: string;
  tabs: readonly { id: Id; label: string }[];
  value: Id;
  onChoose: (id: Id) => void;
  className?: string;
}

/** A few views of one page, of which one is open. */
export function SegmentTabs<Id extends string>({
  label,
  tabs,
  value,
  onChoose,
  className,
}: SegmentTabsProps<Id>) {
  return (
    <div role="tablist" aria-label={label} className={cn("segments", className)}>
      {tabs.map((tab) => (
        <button
          key={tab.id}
          type="button"
          role="tab"
          aria-selected={tab.id === value}
          onClick={() => onChoose(tab.id)}
          className="press"
        >
          {tab.label}
        </button>
      ))}
    </div>
  );
}
