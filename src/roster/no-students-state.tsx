import { UserPlus } from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";

interface NoStudentsStateProps {
  /** What the students are needed for: "ثبت رفتار". */
  purpose?: string;
  compact?: boolean;
  cta?: { href: string; label: string };
}

/** Stands wherever something needs students and the active classroom has none. */
export function NoStudentsState({ purpose, compact = false, cta }: NoStudentsStateProps) {
  return (
    <EmptyState
      icon={UserPlus}
      tone="lagoon"
      compact={compact}
      title="هنوز دانش‌آموزی ثبت نشده"
      description={
        purpose ? `برای ${purpose} اول باید دانش‌آموزهای کلاست را ثبت کنی` : "اولین دانش‌آموز کلاس را اضافه کن"
      }
    >
      <Link href={cta?.href ?? linkTo("/students/new")} className={emptyStateActionClass}>
        <UserPlus />
        {cta?.label ?? "رفتن به بخش دانش‌آموزان"}
      </Link>
    </EmptyState>
  );
}
