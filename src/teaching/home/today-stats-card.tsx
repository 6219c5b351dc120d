import { createContext, use } from "react";
import { Figures } from "@/shell/controls/figures";
import type { HomeAttendance, HomeDayData } from "./home-today-data";

/** Given apart from the rest of the day, so that a tap on attendance draws only this card anew. */
export const TodayAttendance = createContext<HomeAttendance>({ absentCount: 0, hasAttendanceSession: false });

type TodayStatsCardProps = Pick<HomeDayData, "totalLessons" | "completedLessons">;

/** Where the day stands, at one look. */
export function TodayStatsCard({ totalLessons, completedLessons }: TodayStatsCardProps) {
  const { absentCount, hasAttendanceSession } = use(TodayAttendance);
  if (!totalLessons) return null;
  return (
    <section className="card py-5">
      <Figures
        className="*:border-t-0"
        figures={[
          { label: "درس امروز", value: totalLessons },
          { label: "تدریس شده", value: completedLessons, tone: "success" },
          { label: "غایب", value: absentCount, tone: absentCount ? "destructive" : undefined },
          {
            label: "حضور غیاب",
            value: hasAttendanceSession ? "✓" : "—",
            tone: hasAttendanceSession ? "success" : undefined,
          },
        ]}
      />
    </section>
  );
}
