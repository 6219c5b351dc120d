import { Figures } from "@/shell/controls/figures";
import type { HomeTodayData } from "./home-today-data";

type TodayStatsCardProps = Pick<
  HomeTodayData,
  "totalLessons" | "completedLessons" | "absentCount" | "hasAttendanceSession"
>;

/** Where the day stands, at one look. */
export function TodayStatsCard(props: TodayStatsCardProps) {
  const { totalLessons, completedLessons, absentCount, hasAttendanceSession } = props;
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
