import { formatDateShort } from "@/store/rules/dates";
import { groupBy } from "@/store/rules/group-by";
import { LEVEL_META } from "@/store/rules/homework-levels";
import type { HomeworkWithSubject } from "../homework-service";

/** The message to the parents about the homework of the next school day. */
export function summaryText(dayLabel: string, items: readonly HomeworkWithSubject[]): string {
  return messageOf(`تکالیف ${dayLabel}`, items, lineOf);
}

/** The message about homework that she has selected, which may be due on different days. */
export function selectionText(items: readonly HomeworkWithSubject[]): string {
  return messageOf("تکالیف انتخاب‌شده", items, (item) =>
    item.dueDate ? `${lineOf(item)} — تحویل: ${formatDateShort(item.dueDate)}` : lineOf(item),
  );
}

function messageOf(
  head: string,
  items: readonly HomeworkWithSubject[],
  line: (item: HomeworkWithSubject) => string,
): string {
  const groups = groupBy(items, (item) => item.subjectName);
  const parts = Array.from(groups, ([name, group]) => [`${name}:`, ...group.map(line)].join("\n"));
  return [head, ...parts].join("\n\n").trim();
}

function lineOf({ title, difficultyLevel }: HomeworkWithSubject): string {
  const isSpecial = difficultyLevel && difficultyLevel !== "general";
  return isSpecial ? `- ${title} (${LEVEL_META[difficultyLevel].label})` : `- ${title}`;
}
