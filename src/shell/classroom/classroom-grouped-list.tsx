import type { ReactNode } from "react";
import type { Classroom } from "@/store/core/records";

export interface ClassroomGroupedListProps {
  classrooms: readonly Classroom[];
  activeId: string | undefined;
  disabled: boolean;
  /** Without it the rows are no buttons. */
  onSelect?: (classroom: Classroom) => void;
  /** What stands under the row of an archived classroom. */
  archivedAction?: (classroom: Classroom) => ReactNode;
}

/** The current classrooms, then those of earlier years. Draws nothing yet. */
export function ClassroomGroupedList(_props: ClassroomGroupedListProps): ReactNode {
  return null;
}
