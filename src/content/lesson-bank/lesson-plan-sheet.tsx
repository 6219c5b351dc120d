import { ChevronDown, Download, List, X } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { Link } from "wouter";
import { normalizeDraft } from "@/content/model/lesson-plan-draft";
import { PLAN_UNPUBLISHED } from "@/content/model/plan-labels";
import { validateDraft } from "@/content/model/validate-draft";
import { LessonPlanForm } from "@/content/plan/form/lesson-plan-form";
import { LessonPlanView } from "@/content/plan/lesson-plan-view";
import { linkTo } from "@/shell/addresses";
import { Button, Spinner } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { worksByKeys } from "@/shell/controls/panel-keys";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { useMediaQuery } from "@/shell/controls/use-media-query";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import type { LessonContent } from "@/store/core/records";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";
import { ConfirmSheet } from "./confirm-sheet";
import { PlanToolbar } from "./plan-toolbar";
import { TopicListSheet } from "./topic-list-sheet";
import { TopicNavigator } from "./topic-navigator";
import { type PlanSheet, useLessonPlanSheet } from "./use-lesson-plan-sheet";

interface LessonPlanSheetProps {
  open: boolean;
  contentId: string;
  startInEditMode?: boolean;
  /** The subject's, or "". */
  color: string;
  onClose: () => void;
}

/** The lesson plan of a topic, to read and to change, with the way to the other topics of its subject. */
export function LessonPlanSheet(props: LessonPlanSheetProps) {
  return <Opening key={useOpeningCount(props.open)} {...props} />;
}

/** Where she wants to go, while she is asked about what she has written. */
type Leave = { kind: "close" } | { kind: "go"; id: string };

function Opening({ open, contentId, startInEditMode = false, color, onClose }: LessonPlanSheetProps) {
  const sheet = useLessonPlanSheet(contentId, startInEditMode);
  const { current, isEditing, siblings } = sheet;
  const [question, setQuestion] = useState<"revert" | "delete" | Leave>();
  const [isListOpen, setListOpen] = useState(false);
  const isWide = useMediaQuery("(min-width: 640px)");
  const editButton = useFocusBack(isEditing);
  /** A finger's keyboard would only cover the plan. */
  const [startsInField, setStartsInField] = useState(false);
  const leave = typeof question === "object" ? question : undefined;

  function request(goal: Leave): void {
    if (!sheet.isDirty()) follow(goal);
    // What is being saved needs no question.
    else if (!sheet.isSaving) setQuestion(goal);
  }

  function follow(goal: Leave): void {
    if (goal.kind === "close") onClose();
    else sheet.goTo(goal.id);
  }

  return (
    <>
      <ResponsiveSheet
        open={open}
        label={current?.topic ?? "بانک طرح درس"}
        variant={isWide ? "sheet" : "fullscreen"}
        maxWidthClass="max-w-3xl"
        frameClassName="sm:h-(--panel-height)"
        bodyClassName="flex flex-col pb-0"
        onClose={() => request({ kind: "close" })}
      >
        <PageTop key={`${current?.id} ${isEditing ? "edit" : "read"}`} />
        <header className="sticky top-0 z-2 -mx-4 border-line border-b bg-background px-4 py-2 sm:bg-sheet">
          <div className="flex items-center gap-2">
            <Button
              variant="secondary"
              size="icon"
              aria-label="بستن ویرایشگر"
              className="flex-none"
              onClick={() => request({ kind: "close" })}
            >
              <X />
            </Button>
            <TitleButton topic={current} onOpen={() => setListOpen(true)} />
          </div>
          {current && !isEditing && (
            <PlanToolbar
              sheet={sheet}
              editButton={editButton}
              onEdit={() => {
                setStartsInField(worksByKeys());
                sheet.startEdit();
              }}
              onRevert={() => setQuestion("revert")}
              onDelete={() => setQuestion("delete")}
            />
          )}
          {sheet.error && (
            <Notice tone="warning" role="alert" className="mt-1">
              {sheet.error}
            </Notice>
          )}
        </header>
        <div className="grid flex-1 grid-cols-1 content-start gap-3 py-3">
          {siblings.length > 1 && (
            <TopicNavigator
              siblings={siblings}
              index={sheet.index}
              onGo={(id) => request({ kind: "go", id })}
            />
          )}
          {sheet.isLoading && <Spinner className="mx-auto my-16 size-8" />}
          {current && !isEditing && (
            <>
              {!current.isPlanAvailable && <NoPlan isPublished={current.isPlanPublished !== false} />}
              <LessonPlanView content={current} color={color} showEditButton={false} />
            </>
          )}
          {isEditing && <DraftForm sheet={sheet} startsInField={startsInField} />}
        </div>
        {isEditing && <SaveBar sheet={sheet} />}
      </ResponsiveSheet>

      <TopicListSheet
        open={isListOpen}
        siblings={siblings}
        currentId={current?.id}
        onClose={() => setListOpen(false)}
        onGo={(id) => {
          setListOpen(false);
          request({ kind: "go", id });
        }}
      />
      <ConfirmSheet
        open={leave !== undefined}
        title="تغییرات ذخیره نشده"
        body="این مبحث را ویرایش کرده‌ای و ذخیره نکرده‌ای. چه کاری انجام شود؟"
        confirmLabel={leave?.kind === "go" ? "ذخیره و برو" : "ذخیره و بستن"}
        onCancel={() => setQuestion(undefined)}
        onConfirm={async () => {
          setQuestion(undefined);
          if (leave && (await sheet.save())) follow(leave);
        }}
        extraAction={{
          label: "رد کردن تغییرات",
          onClick: () => {
            setQuestion(undefined);
            sheet.cancelEdit();
            if (leave) follow(leave);
          },
        }}
      />
      <ConfirmSheet
        open={question === "revert"}
        danger
        title="بازگشت به نسخه‌ی اصلی"
        body="همه‌ی ویرایش‌های تو روی این مبحث برداشته می‌شود و نسخه‌ی محتوای رسمی برمی‌گردد. بعد از این، به‌روزرسانی‌های سرور دوباره به این مبحث می‌رسند."
        confirmLabel="برگرد به نسخه‌ی اصلی"
        onCancel={() => setQuestion(undefined)}
        onConfirm={() => {
          setQuestion(undefined);
          void sheet.revert();
        }}
      />
      <ConfirmSheet
        open={question === "delete"}
        danger
        title="حذف مبحث"
        body={`مبحث «${current?.topic}» حذف شود؟ این مبحث را خودت در برنامه ساخته‌ای و تدریس نشده است.`}
        confirmLabel="حذف کن"
        onCancel={() => setQuestion(undefined)}
        onConfirm={() => {
          setQuestion(undefined);
          void sheet.removeCurrent();
        }}
      />
    </>
  );
}

/** Another topic, and the form too, is shown from its beginning. */
function PageTop() {
  const top = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    top.current?.scrollIntoView({ block: "start", behavior: "instant" });
  }, []);
  return <div ref={top} />;
}

/** Names the topic and opens the list of all. */
function TitleButton({ topic, onOpen }: { topic: LessonContent | undefined; onOpen: () => void }) {
  return (
    <button
      type="button"
      aria-haspopup="dialog"
      onClick={onOpen}
      className="flex min-h-11 min-w-0 flex-1 items-center gap-2.5 rounded-md px-2 text-start active:bg-muted"
    >
      <List aria-hidden className="text-primary-ink" />
      <span className="grid min-w-0 flex-1">
        <span className="wrap-anywhere font-bold leading-relaxed">
          {toPersianText(topic?.topic ?? "بانک طرح درس")}
        </span>
        {topic && (
          <span className="text-muted-foreground text-xs">
            {chapterName(topic.chapterNumber ?? 0)}
            {topic.pageStart > 0 && ` · صفحه ${toPersianDigits(topic.pageStart)}`}
            {topic.editsByTeacher && " · ویرایش‌شده"}
          </span>
        )}
      </span>
      <ChevronDown aria-hidden className="size-4 text-muted-foreground" />
    </button>
  );
}

function NoPlan({ isPublished }: { isPublished: boolean }) {
  if (!isPublished) return <Notice tone="neutral">{PLAN_UNPUBLISHED}</Notice>;
  return (
    <Notice
      tone="neutral"
      icon={Download}
      action={
        <Button asChild variant="quiet" size="xs">
          <Link href={linkTo("/content-library")}>رفتن به محتوای طرح درس</Link>
        </Button>
      }
    >
      طرح درس این مبحث هنوز دانلود نشده
    </Notice>
  );
}

function DraftForm({ sheet, startsInField }: { sheet: PlanSheet; startsInField: boolean }) {
  const { draft } = sheet.useWriting();
  const form = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (startsInField) form.current?.querySelector("textarea")?.focus({ preventScroll: true });
  }, [startsInField]);
  if (!draft) return null;
  return (
    // What is typed while the plan is stored would be lost.
    <div ref={form} inert={sheet.isSaving}>
      <LessonPlanForm draft={draft} onPatch={sheet.patch} />
    </div>
  );
}

/** In reach wherever she writes. */
function SaveBar({ sheet }: { sheet: PlanSheet }) {
  const { draft } = sheet.useWriting();
  if (!draft) return null;
  const { errors, warnings, isSavable } = validateDraft(normalizeDraft(draft));
  return (
    <footer className="sticky bottom-0 z-2 -mx-4 grid gap-2 border-line border-t bg-background px-4 py-3 sm:bg-sheet">
      {warnings.length > 0 && (
        <p className="text-warning-foreground text-xs">
          {warnings.map(({ message }) => message).join(" · ")}
        </p>
      )}
      <p role="status" className="font-semibold text-sm text-warning-foreground empty:absolute">
        {errors[0]?.message}
      </p>
      <div className="flex gap-2.5">
        <Button className="flex-1" busy={sheet.isSaving} disabled={!isSavable} onClick={sheet.save}>
          ذخیره‌ی تغییرات
        </Button>
        <Button variant="secondary" onClick={sheet.cancelEdit}>
          انصراف
        </Button>
      </div>
    </footer>
  );
}
