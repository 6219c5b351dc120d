import type { CalendarOccasion } from "@/store/rules/school-calendar-file";

/** A day that isn't official yet may still move. */
export function occasionNames(occasions: readonly Pick<CalendarOccasion, "label" | "verified">[]): string {
  return occasions.map(({ label, verified }) => (verified ? label : `حدود ${label}`)).join(" · ");
}
