import { CloudDownload, LoaderCircle } from "lucide-react";
import { useSyncExternalStore } from "react";
import { Link } from "wouter";
import { type SyllabusStatus, syllabusStatusStore } from "@/content/packages/syllabus-status-store";
import { linkTo } from "@/shell/addresses";
import { Button, buttonClass } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";

const NOT_HERE_YET = {
  title: "سرفصل‌های این پایه هنوز به گوشی نرسیده",
  description: "با یک بار اتصال به اینترنت می‌آیند؛ بعد می‌توانی تدریس را ثبت کنی. طرح درس کامل جداست.",
};

const TEXTS: Record<SyllabusStatus, { title: string; description: string }> = {
  idle: NOT_HERE_YET,
  unavailable: NOT_HERE_YET,
  loading: {
    title: "در حال دریافت سرفصل‌های این پایه…",
    description: "چند ثانیه بیشتر طول نمی‌کشد.",
  },
  present: {
    title: "برای این درس هنوز سرفصلی منتشر نشده",
    description: "سرفصل درس‌های دیگر این پایه رسیده است. این درس را هر وقت منتشر شد همین‌جا می‌بینی.",
  },
  unpublished: {
    title: "سرفصل‌های این پایه هنوز منتشر نشده",
    description: "به‌محض انتشار، با اتصال به اینترنت خودش می‌آید.",
  },
};

/** Stands in the lesson of a subject without topics. */
export function SyllabusStatusNotice() {
  const status = useSyncExternalStore(syllabusStatusStore.subscribe, syllabusStatusStore.getStatus);
  return (
    <div role="status" className="grid justify-items-center">
      {status === "loading" && (
        <LoaderCircle aria-hidden className="mt-2 animate-spin text-primary-ink motion-reduce:animate-none" />
      )}
      <EmptyState compact icon={CloudDownload} {...TEXTS[status]}>
        {(status === "unavailable" || status === "idle" || status === "unpublished") && (
          <Button className="mt-3" onClick={() => void syllabusStatusStore.ensure(true)}>
            دریافت سرفصل‌ها
          </Button>
        )}
        <Link href={linkTo("/content-library")} className={`${buttonClass({ variant: "text" })} mt-3`}>
          رفتن به محتوای طرح درس
        </Link>
      </EmptyState>
    </div>
  );
}
