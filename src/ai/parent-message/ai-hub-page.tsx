import { CalendarRange, ChevronLeft, FileText, Layers, type LucideIcon, Send, Sparkles } from "lucide-react";
import { useState } from "react";
import { useLocation } from "wouter";
import { useGradingScale } from "@/assessment/use-grading-scale";
import { reportCardTitle } from "@/reports/report-card-title";
import { StudentPickerSheet } from "@/roster/student-picker-sheet";
import { type Address, isBuilt, linkTo } from "@/shell/addresses";
import { PageHeader } from "@/shell/controls/page-header";
import { Pressable } from "@/shell/controls/pressable";
import type { SubjectColor } from "@/shell/controls/subject-colors";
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
        <ToolTile
          icon={Send}
          tone="sky"
          label="پیام به والدین"
          description="پیام شخصی‌سازی‌شده برای اولیای هر دانش‌آموز — ۶ نوع پیام"
          onClick={() => setPicking("message")}
        />
        <ToolTile
          icon={FileText}
          tone="grape"
          label={reportCardTitle(scale)}
          description="توصیف عملکرد هر دانش‌آموز درس‌به‌درس، با سطح‌بندی رسمی"
          page="/reports/descriptive"
        />
        <ToolTile
          icon={CalendarRange}
          tone="mint"
          label="خلاصه ماهانه"
          description="گزارش عملکرد ماهانه برای اولیا بر اساس پرسش‌ها، آزمون‌ها و رفتار"
          page="/student/monthly-report"
          onClick={() => setPicking("month")}
        />
        <ToolTile
          icon={Layers}
          tone="sun"
          label="جبران عقب‌ماندگی"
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

interface ToolTileProps {
  icon: LucideIcon;
  tone: SubjectColor;
  label: string;
  description: string;
  /** Where the tool leads in the end. */
  page?: Address;
  /** In place of the way there. */
  onClick?: () => void;
}

function ToolTile({ icon: Icon, tone, label, description, page, onClick }: ToolTileProps) {
  if (page && !isBuilt(page)) return null;
  return (
    <Pressable
      {...(onClick ? { onClick } : { href: page && linkTo(page) })}
      className="card press flex items-center gap-3.5 p-4 text-start"
    >
      <span className={`cat-${tone} grid size-12 flex-none place-items-center rounded-md`}>
        <Icon aria-hidden className="size-6 text-(--cat-vivid)" />
      </span>
      <span className="grid min-w-0 flex-1 gap-0.5">
        <b className="font-bold">{label}</b>
        <span className="text-muted-foreground text-sm">{description}</span>
      </span>
      <ChevronLeft aria-hidden className="flex-none text-muted-foreground" />
    </Pressable>
  );
}
