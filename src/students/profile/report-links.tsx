import { Link } from "wouter";
import { reportCardTitle } from "@/reports/report-card-title";
import { linkTo } from "@/shell/addresses";
import { buttonClass } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import type { GradingScale } from "@/store/core/records";

/** From the student to the reports about her. */
export function ReportLinks({ studentId, scale }: { studentId: string; scale: GradingScale }) {
  const links = [
    { page: "/reports/descriptive", label: reportCardTitle(scale) },
    { page: "/student/monthly-report", label: "گزارش ماهانه", parameters: { id: studentId } },
    { page: "/reports/report-card", label: "کارنامه‌ی چاپی", parameters: { student: studentId } },
  ] as const;
  return (
    <nav className="grid grid-cols-2 gap-2">
      {links.map(({ page, label, ...link }) => (
        <Link
          key={page}
          href={linkTo(page, "parameters" in link ? link.parameters : {})}
          className={cn(buttonClass({ variant: "quiet" }), "last:odd:col-span-2")}
        >
          {label}
        </Link>
      ))}
    </nav>
  );
}
