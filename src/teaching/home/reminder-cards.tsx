import { isBuilt } from "@/shell/addresses";
import { NewYearCard } from "./new-year-card";

/** What the season brings. */
export function ReminderCards({ today }: { today: string }) {
  return isBuilt("/new-year") && <NewYearCard today={today} />;
}
