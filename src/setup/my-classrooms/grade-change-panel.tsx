import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import type { GradeChange } from "./grade-change";

interface GradeChangePanelProps {
  reason: Exclude<GradeChange, "none">;
  isSaving: boolean;
  onChange: () => void;
  onCancel: () => void;
}

export function GradeChangePanel({ reason, isSaving, onChange, onCancel }: GradeChangePanelProps) {
  const isNewYear = reason === "newYear";
  return (
    <div
      ref={bringIntoSight}
      role="alert"
      tabIndex={-1}
      aria-label="تأیید تغییر پایه"
      className="grid gap-3 rounded-md bg-warning-tint p-3.5"
    >
      <p className="font-medium text-sm text-warning-foreground leading-[1.9]">
        {isNewYear
          ? "این کلاس سابقه دارد (حضور، ارزیابی یا یادداشت). اگر سال تازه است، «شروع سال تازه» را بزن: کلاس امسال با همه‌ی سابقه‌اش دست‌نخورده بایگانی می‌شود و کلاس تازه با پایه‌ی جدید ساخته می‌شود. اگر فقط پایه را اشتباه زده بودی، عوضش کن؛ برنامه‌ی هفتگی از نو ساخته می‌شود و سابقه‌ی ثبت‌شده با درس‌های پایه‌ی قبلی می‌ماند."
          : "با عوض کردن پایه، برنامه‌ی هفتگی این کلاس از نو ساخته می‌شود و پرسش‌ها، آزمون‌ها و تدریس‌های ثبت‌شده با درس‌های پایه‌ی قبلی می‌مانند؛ در گزارش‌های همین کلاس کنار درس‌های تازه دیده می‌شوند. اگر سال تازه یا کلاس دیگری است، بهتر است کلاس تازه بسازی."}
      </p>
      {isNewYear && (
        <Button asChild className="w-full">
          <Link href={linkTo("/new-year")}>شروع سال تازه</Link>
        </Button>
      )}
      <div className="grid gap-2 sm:grid-cols-2">
        <Button variant={isNewYear ? "quiet" : "default"} disabled={isSaving} onClick={onChange}>
          {isNewYear ? "با این حال پایه را عوض کن" : "پایه را عوض کن"}
        </Button>
        <Button variant="secondary" onClick={onCancel}>
          انصراف
        </Button>
      </div>
    </div>
  );
}

/** It opens at the end of a long form, under her thumb, and the pressed button can't be pressed until it is answered. */
function bringIntoSight(panel: HTMLElement | null) {
  panel?.scrollIntoView({ block: "center" });
  panel?.focus({ preventScroll: true });
}
