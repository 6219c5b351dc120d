import { useState } from "react";
import { useToday } from "@/shell/use-today";
import { getTodayString } from "@/store/rules/dates";

/** Today, also when the page was left open over night, until a day is picked or somebody is marked. */
export function useAssessmentDate(hasMarks: boolean) {
  const today = useToday();
  const [day, setDay] = useState({ date: today, isPicked: false });
  if (!day.isPicked && !hasMarks && day.date !== today) setDay({ date: today, isPicked: false });
  const choose = (date: string) => {
    const now = getTodayString();
    setDay({ date: date || now, isPicked: date !== "" && date !== now });
  };
  return [day.date, choose] as const;
}
