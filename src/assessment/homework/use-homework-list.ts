import { useState } from "react";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import { useWrite } from "@/shell/use-write";
import type { Homework } from "@/store/core/records";
import { type HomeworkInput, type HomeworkWithSubject, homeworkService } from "../homework-service";
import { homeworkListStore } from "./homework-list-store";

export type FilterMode = "upcoming" | "overdue";

export interface ListedSubject {
  id: string;
  name: string;
  color: string;
}

/** The homework of the active classroom, and the part of it that she wants to see. */
export function useHomeworkList() {
  const today = useToday();
  const { data, isLoading, error } = useLiveStore(homeworkListStore);
  const [filterMode, setFilterMode] = useState<FilterMode>("upcoming");
  const [chosenSubjectId, setSelectedSubjectId] = useState<string>();
  const writing = useWrite();

  const allItems = data.items;
  const availableSubjects = subjectsOf(allItems);
  // With a single subject there are no chips any more by which she could lift the filter.
  const selectedSubjectId = availableSubjects.length > 1 ? chosenSubjectId : undefined;

  return {
    today,
    allItems,
    items: allItems.filter(
      (item) =>
        (!selectedSubjectId || item.subjectId === selectedSubjectId) &&
        isOverdue(item, today) === (filterMode === "overdue"),
    ),
    overDueCount: allItems.filter((item) => isOverdue(item, today)).length,
    filterMode,
    setFilterMode,
    availableSubjects,
    selectedSubjectId,
    setSelectedSubjectId,
    isLoading,
    error,
    isUpdating: writing.isBusy,
    updateError: writing.error,
    async edit(opened: Homework, values: Omit<HomeworkInput, "subjectId">, onDone?: () => void) {
      const isStored = await writing.run(
        () => homeworkService.updateHomework(opened.id, values, opened),
        () => "خطا در ویرایش تکلیف",
      );
      if (isStored) onDone?.();
    },
  };
}

export function isOverdue({ dueDate }: Pick<Homework, "dueDate">, today: string): boolean {
  return dueDate !== undefined && dueDate < today;
}

function subjectsOf(items: readonly HomeworkWithSubject[]): ListedSubject[] {
  const subjects = new Map<string, ListedSubject>();
  for (const { subjectId: id, subjectName: name, subjectColor: color } of items) {
    if (!subjects.has(id)) subjects.set(id, { id, name, color });
  }
  return [...subjects.values()];
}
