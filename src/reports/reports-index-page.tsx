import {
  BookOpen,
  ChartColumn,
  ClipboardList,
  FileText,
  NotebookPen,
  Printer,
  Send,
  Users,
} from "lucide-react";
import type { ComponentProps } from "react";
import { useGradingScale } from "@/assessment/use-grading-scale";
import { PageHeader } from "@/shell/controls/page-header";
import { PageTile } from "@/shell/controls/page-tile";
import { reportCardDescription, reportCardTitle } from "./report-card-title";

const REPORT_TILES: readonly ComponentProps<typeof PageTile>[] = [
  {
    page: "/reports/teacher-month",
    icon: ChartColumn,
    title: "گزارش ماه من",
    description: "جمع‌بندی ماه، نمودار و پیشنهاد هوشمند",
    tone: "leaf",
  },
  {
    page: "/reports/attendance",
    icon: ClipboardList,
    title: "تاریخچه حضور",
    description: "سوابق کامل کلاس",
    tone: "ocean",
  },
  {
    page: "/reports/teaching",
    icon: BookOpen,
    title: "جبران عقب‌ماندگی",
    description: "وضعیت هر درس + پیشنهاد هوشمند جبران",
    tone: "mint",
  },
  {
    page: "/reports/behavior",
    icon: Users,
    title: "عملکرد رفتاری",
    description: "خلاصه رفتار دانش‌آموزان",
    tone: "grape",
  },
  {
    page: "/reports/notes",
    icon: NotebookPen,
    title: "یادداشت‌های روزانه",
    description: "مرور یادداشت‌های ثبت شده",
    tone: "sun",
  },
  {
    page: "/reports/homework",
    icon: Send,
    title: "تکالیف",
    description: "فهرست، جمع‌بندی و ارسال به شاد",
    tone: "ember",
  },
  {
    page: "/reports/report-card",
    icon: Printer,
    title: "کارنامه‌ی چاپی",
    description: "PDF و تصویر کارنامه، در چند قالب",
    tone: "sky",
  },
];

export function ReportsIndexPage() {
  const { scale } = useGradingScale();
  return (
    <div className="page">
      <PageHeader title="گزارش‌ها" />
      <div className="grid gap-3 md:grid-cols-2 lg:grid-cols-3">
        {REPORT_TILES.map((tile) => (
          <PageTile key={tile.page} {...tile} />
        ))}
        <PageTile
          page="/reports/descriptive"
          icon={FileText}
          title={reportCardTitle(scale)}
          description={reportCardDescription(scale)}
          tone="blossom"
        />
      </div>
    </div>
  );
}
