import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useClassroomScopeKey } from "@/shell/classroom/use-active-classroom";
import { worksByKeys } from "@/shell/controls/panel-keys";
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

let wasWorkingByKeys = false;

/**
 * When a page goes, the focus in it goes too, and the next Tab would begin at the top of the document. Whoever works
 * by keys or with a screen reader goes on in the new page.
 */
function Scope({ children }: { children: ReactNode }) {
  const block = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const isFocusLost = document.activeElement === document.body;
    if (wasWorkingByKeys && isFocusLost) block.current?.focus({ preventScroll: true });
    return () => {
      wasWorkingByKeys = worksByKeys();
    };
  }, []);
  return (
    <div ref={block} tabIndex={-1} className="outline-none">
      {children}
    </div>
  );
}
