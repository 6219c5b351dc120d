import { fetchViewAhead, useLaterView } from "@/shell/use-later-view";
import { toJalali } from "@/store/rules/dates";

const loadReminders = () => import("./reminder-cards").then((module) => module.ReminderCards);

export async function fetchRemindersAhead(today: string): Promise<void> {
  if (mayRemind(today)) await fetchViewAhead(loadReminders);
}

/** They stand above the tiles, and must not push them down later. */
export function useReminderCards(today: string) {
  return useLaterView(loadReminders, mayRemind(today));
}

/** Near the turn of a month or of a school year. The cards themselves know the exact days. */
function mayRemind(today: string): boolean {
  const { jm, jd } = toJalali(today);
  return jd <= 5 || jd >= 25 || (jm >= 4 && jm <= 7);
}
