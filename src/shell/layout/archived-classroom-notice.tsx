import { useEffect, useState } from "react";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { useLaterView } from "@/shell/use-later-view";
import { onArchivedWriteBlocked } from "@/store/core/write-guards";

const loadPrompts = () =>
  import("./archived-classroom-prompts").then((module) => module.ArchivedClassroomPrompts);

/** Says that the classroom of an earlier year may only be read, and explains it whenever a change was refused. */
export function ArchivedClassroomNotice() {
  const { classroom } = useActiveClassroom();
  const [isExplaining, setExplaining] = useState(false);
  useEffect(() => onArchivedWriteBlocked(() => setExplaining(true)), []);
  const Prompts = useLaterView(loadPrompts, isArchivedClassroom(classroom) || isExplaining);
  return Prompts && <Prompts isExplaining={isExplaining} onExplained={() => setExplaining(false)} />;
}
