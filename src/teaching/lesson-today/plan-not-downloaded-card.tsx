import { Download } from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { buttonClass } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { toPersianDigits } from "@/store/rules/digits";

/** Stands in the place of a topic's lesson plan, which comes with the others of its section. */
export function PlanNotDownloadedCard({ section }: { section: number }) {
  return (
    <EmptyState
      compact
      icon={Download}
      title="طرح درس این مبحث هنوز دانلود نشده"
      description="ثبت تدریس بدون آن هم ممکن است"
    >
      <Link href={linkTo("/content-library")} className={`${buttonClass({ variant: "quiet" })} mt-3`}>
        دریافت طرح درس بخش {toPersianDigits(section)}
      </Link>
    </EmptyState>
  );
}
