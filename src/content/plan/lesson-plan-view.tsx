import { FileText, MessageSquare, Pencil } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Link } from "wouter";
import { MediaGallery } from "@/content/media/media-gallery";
import { filterValidMediaRefs } from "@/content/model/media-refs";
import { DIFFICULTY_LABEL, MEDIA_BUCKETS, SESSION_LEVEL_NOTE_TYPES } from "@/content/model/plan-labels";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { Fold } from "@/shell/controls/fold";
import { Notice } from "@/shell/controls/notice";
import { subjectColorCategory, subjectColorVar } from "@/shell/controls/subject-colors";
import { useLaterView } from "@/shell/use-later-view";
import type { LessonContent, TeachingStep } from "@/store/core/records";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { NotesBlock } from "./notes-block";

const loadFeedback = () => import("@/shell/inbox/feedback-sheet").then((module) => module.FeedbackSheet);

interface LessonPlanViewProps {
  content: LessonContent;
  /** The subject's, or "". */
  color: string;
  showEditButton?: boolean;
}

/** How a topic is taught. Its title is shown by the caller. After a revert any list of the topic may be null. */
export function LessonPlanView({ content, color, showEditButton = true }: LessonPlanViewProps) {
  const { prerequisite, teacherMaterials, studentMaterials, teacherNotes } = content;
  const notesBefore = teacherNotes?.filter(({ type }) => SESSION_LEVEL_NOTE_TYPES.includes(type));
  const generalNotes = teacherNotes?.filter(({ type }) => !SESSION_LEVEL_NOTE_TYPES.includes(type));
  return (
    <div className="grid gap-2">
      <TopRow content={content} showEditButton={showEditButton} />
      {content.editsByTeacher && (
        <Notice tone="info" icon={Pencil}>
          نسخه‌ی ویرایش‌شده‌ی معلم — به‌روزرسانی سرور به این مبحث نمی‌رسد
        </Notice>
      )}
      <NotesBlock notes={notesBefore} label="پیش از جلسه" />
      <div className="divide-y divide-line">
        <Section title="اهداف جلسه" color={color}>
          <Bullets texts={content.sessionObjectives} color={color} />
        </Section>
        {prerequisite && (
          <Section title="پیش‌نیاز" color={color}>
            <PlanText>{prerequisite}</PlanText>
          </Section>
        )}
        {(teacherMaterials?.length > 0 || studentMaterials?.length > 0) && (
          <Section title="وسایل مورد نیاز" color={color}>
            <Materials owner="معلم" texts={teacherMaterials} color={color} />
            <Materials owner="دانش‌آموز" texts={studentMaterials} color={color} />
          </Section>
        )}
        <Section title="گام‌های تدریس" color={color}>
          <ol className="grid gap-3">
            {content.teachingSteps?.map((step, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a step has nothing else of its own.
              <Step key={place} number={place + 1} step={step} color={color} />
            ))}
          </ol>
        </Section>
        {generalNotes?.length > 0 && (
          <Section title="نکات معلم" color={color}>
            <NotesBlock notes={generalNotes} startsOpen />
          </Section>
        )}
        <SessionMedia content={content} color={color} />
      </div>
    </div>
  );
}

function TopRow({ content, showEditButton }: Pick<LessonPlanViewProps, "content" | "showEditButton">) {
  const { id, chapterNumber, difficulty, isPlanAvailable } = content;
  const [isFeedbackOpen, setFeedbackOpen] = useState(false);
  const FeedbackSheet = useLaterView(loadFeedback, isFeedbackOpen);
  return (
    <div className="flex flex-wrap items-center gap-2">
      <span className="badge">{chapterName(chapterNumber ?? 0)}</span>
      {difficulty && <span className="badge">{DIFFICULTY_LABEL[difficulty] ?? difficulty}</span>}
      <div className="ms-auto flex">
        {showEditButton && isPlanAvailable && (
          <Button asChild variant="ghost" size="sm" title="ویرایش کامل این طرح درس">
            <Link href={linkTo("/lesson-bank", { content: id, edit: "1" })}>
              <Pencil className="size-4" />
              ویرایش
            </Link>
          </Button>
        )}
        <Button
          variant="ghost"
          size="sm"
          title="بازخورد این طرح درس"
          onClick={() => setFeedbackOpen(true)}
          className="-me-2"
        >
          <MessageSquare className="size-4" />
          بازخورد
        </Button>
      </div>
      {FeedbackSheet && (
        <FeedbackSheet
          open={isFeedbackOpen}
          onClose={() => setFeedbackOpen(false)}
          initialKind="plan"
          placeholder="این طرح درس چه نکته‌ای داشت؟ چه چیزی خوب بود و چه چیزی باید بهتر شود؟"
        />
      )}
    </div>
  );
}

interface SectionProps {
  title: string;
  color: string;
  startsOpen?: boolean;
  children: ReactNode;
}

function Section({ title, color, startsOpen, children }: SectionProps) {
  return (
    <Fold
      bare
      startsOpen={startsOpen}
      className="mt-0 py-1.5"
      title={
        <span
          className={cn(
            "inline-flex items-center gap-2 rounded-[12px] px-3 py-1 text-base",
            color ? `cat-${subjectColorCategory(color)}` : "bg-muted",
          )}
        >
          <span className="size-2 rounded-full" style={{ backgroundColor: markColor(color) }} />
          {title}
        </span>
      }
    >
      {children}
    </Fold>
  );
}

function Step({ number, step, color }: { number: number; step: TeachingStep; color: string }) {
  const { title, duration, description, notes, media } = step;
  return (
    <li className="grid gap-2 rounded-md border border-line border-dashed p-3">
      <div className="flex items-start gap-2.5">
        <span
          className="grid size-8 flex-none place-items-center rounded-full border-2 border-dashed font-bold text-sm"
          style={{ borderColor: markColor(color) }}
        >
          {toPersianDigits(number)}
        </span>
        <h3 className="wrap-anywhere min-w-0 flex-1 pt-0.5 font-semibold">{toPersianText(title)}</h3>
        <span className="flex-none pt-1 text-muted-foreground text-sm">
          {toPersianDigits(duration)} دقیقه
        </span>
      </div>
      <PlanText className="sm:text-justify">{description}</PlanText>
      <NotesBlock notes={notes} />
      {filterValidMediaRefs(media).length > 0 && <MediaGallery items={media} />}
    </li>
  );
}

function Materials({ owner, texts, color }: { owner: string; texts: readonly string[]; color: string }) {
  if (!texts?.length) return null;
  return (
    <div className="grid gap-1">
      <h3 className="font-semibold text-sm">{owner}</h3>
      <Bullets compact texts={texts} color={color} />
    </div>
  );
}

/** All media of the session, and the way to the worksheets of its chapter. */
function SessionMedia({ content, color }: Pick<LessonPlanViewProps, "content" | "color">) {
  const { media, subjectId, chapterNumber } = content;
  const items = MEDIA_BUCKETS.flatMap((bucket) => filterValidMediaRefs(media?.[bucket]));
  if (items.length === 0) return null;
  const chapter = { subject: subjectId, chapter: String(chapterNumber) };
  return (
    <Section startsOpen title="منابع رسانه‌ای جلسه" color={color}>
      <MediaGallery items={items} />
      {filterValidMediaRefs(media.worksheet).length > 0 && (
        <Button asChild variant="quiet" size="sm" className="justify-self-start">
          <Link href={linkTo("/content-bank/worksheets", chapter)}>
            <FileText className="size-4" />
            همه‌ی کاربرگ‌های این مبحث در بانک کاربرگ‌ها
          </Link>
        </Button>
      )}
    </Section>
  );
}

interface BulletsProps {
  texts: readonly string[];
  color: string;
  compact?: boolean;
}

function Bullets({ texts, color, compact }: BulletsProps) {
  if (!texts?.length) return null;
  return (
    <ul className={cn("grid gap-1", compact && "text-sm")}>
      {texts.map((text, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same text may stand in the list twice.
        <li key={place} className="flex gap-2">
          <span aria-hidden style={{ color: markColor(color) }}>
            •
          </span>
          <PlanText>{text}</PlanText>
        </li>
      ))}
    </ul>
  );
}

function PlanText({ className, children }: { className?: string; children: string }) {
  return (
    <p className={cn("wrap-anywhere min-w-0 whitespace-pre-line", className)}>{toPersianText(children)}</p>
  );
}

function markColor(color: string): string {
  return color ? subjectColorVar(color) : "var(--primary-ink)";
}
