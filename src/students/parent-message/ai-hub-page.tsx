import { CalendarRange, FileText, Layers, Send, Sparkles } from "lucide-react";
import { useState } from "react";
import { useLocation } from "wouter";
import { useGradingScale } from "@/assessment/use-grading-scale";
import { reportCardTitle } from "@/reports/report-card-title";
import { StudentPickerSheet } from "@/roster/student-picker-sheet";
import { linkTo } from "@/shell/addresses";
import { PageHeader } from "@/shell/controls/page-header";
import { PageTile } from "@/shell/controls/page-tile";
import { MessageToParents } from "./message-to-parents";

/** The tools that write something for the teacher. */
export function AiHubPage() {
  const [, navigate] = useLocation();
  const { scale } = useGradingScale();
  const [picking, setPicking] = useState<"message" | "month">();
  const stopPicking = () => setPicking(undefined);

  return (
    <div className="page">
      <PageHeader title="دستیار هوشمند" showBack />
      <div className="card flex items-center gap-3 p-4">
        <Sparkles aria-hidden className="flex-none text-primary-ink" />
        <p>ابزارهایی که کارهای تکراری را به‌جای تو انجام می‌دهند.</p>
      </div>
      <div className="grid gap-3 lg:grid-cols-2">
        <PageTile
          icon={Send}
          tone="sky"
          title="پیام به والدین"
          description="پیام شخصی‌سازی‌شده برای اولیای هر دانش‌آموز — ۶ نوع پیام"
          onClick={() => setPicking("message")}
        />
        <PageTile
          icon={FileText}
          tone="grape"
          title={reportCardTitle(scale)}
          description="توصیف عملکرد هر دانش‌آموز درس‌به‌درس، با سطح‌بندی رسمی"
          page="/reports/descriptive"
        />
        <PageTile
          icon={CalendarRange}
          tone="mint"
          title="خلاصه ماهانه"
          description="گزارش عملکرد ماهانه برای اولیا بر اساس پرسش‌ها، آزمون‌ها و رفتار"
          onClick={() => setPicking("month")}
        />
        <PageTile
          icon={Layers}
          tone="sun"
          title="جبران عقب‌ماندگی"
          description="برنامه‌ریزی هوشمند برای ادغام مباحث و جبران عقب‌ماندگی درسی"
          page="/reports/teaching"
        />
      </div>
      <MessageToParents open={picking === "message"} onClose={stopPicking} />
      <StudentPickerSheet
        open={picking === "month"}
        title="گزارش ماهانه برای کدام دانش‌آموز؟"
        onClose={stopPicking}
        onSelect={(id) => {
          stopPicking();
          navigate(linkTo("/student/monthly-report", { id }));
        }}
      />
    </div>
  );
}
