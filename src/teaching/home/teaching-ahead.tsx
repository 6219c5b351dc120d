import { type ComponentType, useEffect, useState } from "react";
import { pageIsIdle } from "@/platform/idle";
import type { Classroom } from "@/store/core/records";

interface TeachingAheadProps {
  classroom: Classroom;
}

/** Reads today's lessons once the home page has nothing better to do: she opens them next, and they're there at once. */
export function TeachingAhead({ classroom }: TeachingAheadProps) {
  const [reads, setReads] = useState<{ TeachingDayReads: ComponentType<TeachingAheadProps> }>();
  useEffect(() => {
    pageIsIdle()
      .then(() => import("@/teaching/lesson-today/use-teaching-day"))
      .then(setReads, () => undefined);
  }, []);
  return reads && <reads.TeachingDayReads classroom={classroom} />;
}
