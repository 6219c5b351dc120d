import { type ReactNode, useEffect, useLayoutEffect, useState } from "react";
import { useClassroomScopeKey } from "@/shell/classroom/use-active-classroom";
import { useFocusOnward } from "@/shell/controls/use-focus-onward";
import { forgetKeptData } from "@/store/core/live-query-store";
import { ArchivedClassroomNotice } from "./archived-classroom-notice";
import { NoClassroomGate } from "./no-classroom-gate";

/** Everything in it is about one classroom and starts anew with another. */
export function ClassroomScope({ children }: { children: ReactNode }) {
  const generation = useClassroomScopeKey();
  const [drawn, setDrawn] = useState(generation);
  const isLeaving = drawn !== generation;
  // The old screens go, with the data they share, before the new ones first look at it. Nobody sees the gap.
  useLayoutEffect(() => setDrawn(generation), [generation]);
  useEffect(() => {
    if (isLeaving) forgetKeptData();
  }, [isLeaving]);

  return (
    !isLeaving && (
      <Scope>
        <ArchivedClassroomNotice />
        <NoClassroomGate>{children}</NoClassroomGate>
      </Scope>
    )
  );
}

function Scope({ children }: { children: ReactNode }) {
  const block = useFocusOnward<HTMLDivElement>();
  return (
    <div ref={block} tabIndex={-1} className="outline-none">
      {children}
    </div>
  );
}
