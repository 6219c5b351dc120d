import { School } from "lucide-react";
import type { ReactNode } from "react";
import { useLocation } from "wouter";
import { SchoolOfferCards } from "@/school/screens/school-offer-cards";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { useAddClassroom } from "@/shell/classroom/use-add-classroom";
import { cn } from "@/shell/controls/cn";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";

/** Why a page needs a classroom, by the beginning of its address. */
const NO_CLASSROOM_REASONS = [
  {
    prefix: "/content-library",
    reason: "طرح درس‌ها و کاربرگ‌ها پایه‌به‌پایه می‌آیند؛ با یک کلاس، پایه‌اش معلوم می‌شود و فهرست پر می‌شود.",
  },
  {
    prefix: "/content-bank",
    reason: "بانک محتوا بر اساس پایه‌ی کلاس فعال فیلتر می‌شود؛ اول یک کلاس لازم است.",
  },
  {
    prefix: "/lesson-bank",
    reason: "درس‌های ذخیره‌شده به کلاس و درس‌های همان کلاس بسته‌اند؛ اول یک کلاس لازم است.",
  },
  {
    prefix: "/question-bank",
    reason: "بانک پرسش بر اساس پایه‌ی کلاس فعال فیلتر می‌شود؛ اول یک کلاس لازم است.",
  },
  {
    prefix: "/ai-hub",
    reason: "ابزارهای هوش مصنوعی از درس‌ها و دانش‌آموزان کلاس کار می‌کنند؛ با یک کلاس راه می‌افتند.",
  },
];

/** Shows the page, or the way to a first classroom. The settings work without one. */
export function NoClassroomGate({ children }: { children: ReactNode }) {
  const { classrooms, isHydrated } = useActiveClassroom();
  const [path] = useLocation();
  if (!isHydrated || classrooms.length > 0 || isUnder(path, "/settings")) return children;
  return (
    <NoClassroomState reason={NO_CLASSROOM_REASONS.find(({ prefix }) => isUnder(path, prefix))?.reason} />
  );
}

function isUnder(path: string, prefix: string): boolean {
  return path === prefix || path.startsWith(`${prefix}/`);
}

function NoClassroomState({ reason }: { reason?: string }) {
  const addClassroom = useAddClassroom();
  return (
    <div className="page pt-[calc(16px+env(safe-area-inset-top))]">
      <SchoolOfferCards />
      <EmptyState
        icon={School}
        tone="lagoon"
        title="هنوز کلاسی نداری"
        description={reason ?? "اگر مدرسه کلاست را می‌فرستد، همین‌جا پیشنهادش می‌آید. یا خودت یک کلاس بساز."}
      >
        <button type="button" className={cn(emptyStateActionClass, "w-full max-w-sm")} onClick={addClassroom}>
          ساختن کلاس
        </button>
      </EmptyState>
    </div>
  );
}
