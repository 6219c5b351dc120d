import { useState } from "react";
import { useToday } from "@/shell/use-today";

/** Today, also when the page was left open over night, until a day is picked or somebody is marked. */
export function useAssessmentDate(hasMarks: boolean) {
  const today = useToday(hasMarks);
  const [picked, setPicked] = useState("");
  return [picked || today, (date: string) => setPicked(date === today ? "" : date)] as const;
}
