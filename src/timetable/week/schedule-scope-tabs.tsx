import { create } from "zustand";
import { SegmentTabs } from "@/shell/controls/segment-tabs";

type ScheduleScope = "all" | "class";

const SCOPES: readonly { id: ScheduleScope; label: string }[] = [
  { id: "all", label: "همه‌ی کلاس‌ها" },
  { id: "class", label: "این کلاس" },
];

/** What the teacher chose, until the application is loaded again. */
export const useScopeChoice = create<{ scope?: ScheduleScope }>()(() => ({}));

export function ScheduleScopeTabs({ value }: { value: ScheduleScope }) {
  return (
    <SegmentTabs
      label="برنامه‌ی کدام کلاس"
      tabs={SCOPES}
      value={value}
      onChoose={(scope) => scope !== value && useScopeChoice.setState({ scope })}
      className="lg:w-104"
    />
  );
}
