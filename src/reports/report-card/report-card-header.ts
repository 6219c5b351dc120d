import { currentTime } from "@/platform/clock";
import { reportCardTitle } from "@/reports/report-card-title";
import type { GradingScale } from "@/store/core/records";
import { formatShamsiDate } from "@/store/rules/dates";
import type { ReportCardData } from "./report-card-data";
import { formatPeriodLabel, type ReportCardPeriod } from "./report-card-period";

/** What every printed page says of the class and the period. */
export interface ReportCardHeader {
  title: string;
  schoolName?: string;
  className: string;
  grade: number;
  academicYear?: string;
  periodLabel: string;
  teacherName?: string;
  scale: GradingScale;
  dateLabel: string;
}

export function reportCardHeader(
  { source: { classroom }, scale, schoolName, teacherName }: ReportCardData,
  period: ReportCardPeriod,
): ReportCardHeader {
  return {
    title: reportCardTitle(scale),
    schoolName,
    className: classroom.name,
    grade: classroom.grade,
    academicYear: classroom.academicYear || undefined,
    periodLabel: formatPeriodLabel(period),
    teacherName,
    scale,
    dateLabel: formatShamsiDate(currentTime()),
  };
}
