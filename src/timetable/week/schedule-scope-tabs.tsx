import { create } from "zustand";

export type ScheduleScope = "all" | "class";

const SCOPES: readonly { id: ScheduleScope; label: string }[] = [
  { id: "all", label: "همه‌ی کلاس‌ها" },
  { id: "class", label: "این کلاس" },
];

/** What the teacher chose, until the application is loaded again. */
export const useScopeChoice = create<{ scope?: ScheduleScope }>()(() => ({}));

export function ScheduleScopeTabs({ value }: { value: ScheduleScope }) {
  return (
    <div role="tablist" aria-label="برنامه‌ی کدام کلاس" className="segments lg:w-104">
      {SCOPES.map(({ id, label }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === value}
          onClick={() => id !== value && useScopeChoice.setState({ scope: id })}
          className="press"
        >
          {label}
        </button>
      ))}
    </div>
  );
}
