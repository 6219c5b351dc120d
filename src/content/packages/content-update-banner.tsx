import { ChevronDown, ChevronUp, RefreshCw, Sparkles, X } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { Link } from "wouter";
import { academicSectionName } from "@/content/model/academic-section-name";
import { onOnlineChange } from "@/platform/network";
import { onPageHidden } from "@/platform/visibility";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { useBannerSlot } from "@/shell/slots/use-slots";
import { toPersianDigits } from "@/store/rules/digits";
import type { ContentUpdateSummary } from "./content-update-checker";
import { dismissContentUpdates, refreshContentUpdates, useContentUpdates } from "./content-updates";
import { UpdateEditsChoiceSheet } from "./update-edits-choice-sheet";
import { updateSection } from "./update-section";
import { useSectionUpdates } from "./use-section-updates";

const SHOWN_SECTIONS = 2;
const FAILURE = "به‌روزرسانی ناموفق بود — بعداً از کتابخانه‌ی محتوا تلاش کن";

/** Announces lesson plans that the server has published since, and brings them onto the phone. */
export function ContentUpdateBanner() {
  const summary = useContentUpdates();
  const updates = useSectionUpdates(updateSection, () => FAILURE);
  const [isUnfolded, setUnfolded] = useState(false);
  useEffect(() => {
    void refreshContentUpdates();
    return onOnlineChange((isOnline) => isOnline && void refreshContentUpdates());
  }, []);

  const sections = [...summary.updateSections, ...summary.newSections];
  const hasNews = sections.length > 0;
  const isShown = useBannerSlot("contentUpdate", useCalmEntrance(hasNews));
  if (!isShown) return null;

  const { downloading, editedCount, error } = updates;
  return (
    <section className="card grid gap-3 p-4">
      <div className="flex items-start gap-3">
        <img src="/img/logo.png" alt="" width={40} height={40} className="flex-none rounded-sm" />
        <div className="min-w-0 flex-1">
          <h2 className="font-bold">{titleOf(summary)}</h2>
          <p className="text-muted-foreground text-sm">جدیدترین محتوای منتشر شده</p>
        </div>
        <Button
          variant="ghost"
          size="icon"
          aria-label="بعداً"
          className="-me-2 -mt-2"
          onClick={() => void dismissContentUpdates()}
        >
          <X />
        </Button>
      </div>
      <ul className="grid gap-2">
        {sections.slice(0, isUnfolded ? undefined : SHOWN_SECTIONS).map((section) => (
          <SectionLine key={section} section={section} isNew={summary.newSections.includes(section)} />
        ))}
      </ul>
      {sections.length > SHOWN_SECTIONS && (
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isUnfolded}
          className="justify-self-start"
          onClick={() => setUnfolded(!isUnfolded)}
        >
          {isUnfolded ? "بستن لیست" : `مشاهده‌ی همه‌ی ${toPersianDigits(sections.length)} بخش`}
          {isUnfolded ? <ChevronUp /> : <ChevronDown />}
        </Button>
      )}
      {error && <ActionError>{error}</ActionError>}
      <div className="grid gap-2">
        <Button
          variant="quiet"
          size="lg"
          busy={downloading !== undefined}
          onClick={() => void updates.start(sections)}
        >
          <RefreshCw />
          {downloading === undefined
            ? "به‌روزرسانی طرح درس‌ها"
            : `در حال دریافت بخش ${academicSectionName(downloading)}...`}
        </Button>
        <Button asChild variant="ghost">
          <Link href={linkTo("/content-library")}>مدیریت محتوا در کتابخانه</Link>
        </Button>
      </div>
      <UpdateEditsChoiceSheet
        open={editedCount !== undefined}
        editedCount={editedCount ?? 0}
        onClose={updates.stop}
        onChoose={(choice) => void updates.answer(choice)}
      />
    </section>
  );
}

/**
 * The banner stands above the day, or above its note on a wide screen. What the server tells while she looks at the page
 * waits until she comes back to it: otherwise a button moves away under her thumb.
 */
function useCalmEntrance(hasNews: boolean): boolean {
  const [mayEnter, setMayEnter] = useState(hasNews);
  const enterUnseen = useEffectEvent(() => setMayEnter(hasNews));
  useEffect(() => onPageHidden(() => enterUnseen()), []);
  return hasNews && mayEnter;
}

function titleOf({ updateSections, newSections }: ContentUpdateSummary): string {
  const names = [...updateSections, ...newSections].slice(0, 2).map(academicSectionName).join(" و ");
  if (newSections.length === 0) return `طرح درس‌های بخش ${names} آپدیت شده‌اند`;
  if (updateSections.length === 0) return `طرح درس‌های بخش ${names} آماده‌ی دانلود است`;
  return `نسخه‌ی تازه‌ی طرح درس‌ها منتشر شده — بخش ${names}`;
}

function SectionLine({ section, isNew }: { section: number; isNew: boolean }) {
  const Icon = isNew ? Sparkles : RefreshCw;
  return (
    <li className="flex items-center gap-2.5 text-sm">
      <span
        className={cn(
          "grid size-8 flex-none place-items-center rounded-sm",
          isNew ? "bg-accent text-accent-foreground" : "bg-warning-tint text-warning-foreground",
        )}
      >
        <Icon aria-hidden className="size-4" />
      </span>
      {isNew ? "بخش تازه:" : "به‌روزرسانی بخش"} «{academicSectionName(section)}»
    </li>
  );
}
