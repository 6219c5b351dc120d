import { type ReactNode, useId, useState } from "react";
import { AcademicYear } from "@/shell/controls/academic-year";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { ActionError } from "@/shell/controls/field";
import { LegalReader } from "@/shell/legal/legal-reader";
import { PRIVACY_POLICY } from "@/shell/legal/privacy-policy";
import { formatAcademicYear } from "@/store/rules/academic-years";
import { toPersianDigits } from "@/store/rules/digits";
import type { NewYearRelations } from "../../link/new-year-relations";
import type { SchoolOffer } from "../../link/school-answers";
import { AcceptChoiceCard } from "./accept-choice-card";

export type AcceptChoice = "new" | "merge";

interface OfferOverviewStepProps {
  offer: SchoolOffer;
  /** Undefined until the school's list is there. */
  studentCount: number | undefined;
  subjects: readonly string[];
  relations: NewYearRelations;
  canMerge: boolean;
  choice: AcceptChoice;
  onChoice: (choice: AcceptChoice) => void;
  archives: boolean;
  onArchives: (archives: boolean) => void;
  schedulePanel: ReactNode;
  isLoading: boolean;
  busy: boolean;
  error: string | undefined;
  onLater: () => void;
  onContinue: () => void;
  onDecline: () => void;
}

export function OfferOverviewStep(props: OfferOverviewStepProps) {
  const { offer, studentCount, subjects, relations, canMerge, choice, onChoice, busy, error } = props;
  const { successor, predecessor } = relations;
  const archiveId = useId();
  const [isReading, setReading] = useState(false);
  const { name, grade, startYear, academicYearText } = offer.classroom;
  const year = startYear === null ? academicYearText : formatAcademicYear(startYear);
  const subjectNames = subjects.length ? ` (${subjects.join("، ")})` : "";
  const role = offer.kind === "subject" ? `دبیر درس${subjectNames}` : "معلم کلاس";

  return (
    <div className="wrap-anywhere grid gap-4">
      <div className="grid gap-2">
        <p className="text-muted-foreground">{offer.organizationName}</p>
        <div className="grid gap-0.5 rounded-md bg-muted p-3.5">
          <p className="font-bold text-lg">
            {name}
            {year && (
              <>
                ، <AcademicYear>{year}</AcademicYear>
              </>
            )}
          </p>
          {studentCount !== undefined && <p>{`${toPersianDigits(studentCount)} دانش‌آموز`}</p>}
          <p className="text-muted-foreground text-sm">
            {`${grade === null ? "" : `پایه‌ی ${toPersianDigits(grade)} · `}نقش تو: ${role}`}
          </p>
        </div>
      </div>
      {props.schedulePanel}
      <div role="radiogroup" aria-label="پذیرش چطور؟" className="grid gap-2">
        {successor ? (
          <AcceptChoiceCard
            name="accept-way"
            checked
            onSelect={() => onChoice("merge")}
            title={`همان کلاس «${successor.name}» خودت است`}
            body="این همان بچه‌هایی است که خودت به سال تازه بردی. جفت‌ها از سال قبل قطعی‌اند، کلاس دومی ساخته نمی‌شود و هیچ سابقه‌ای پاک نمی‌شود."
          />
        ) : (
          <>
            <AcceptChoiceCard
              name="accept-way"
              checked={choice === "new"}
              onSelect={() => onChoice("new")}
              title="کلاس تازه بساز"
              body="فهرست مدرسه یک کلاس تازه می‌شود. کلاس‌های خودت دست نمی‌خورند."
            />
            {canMerge && (
              <AcceptChoiceCard
                name="accept-way"
                checked={choice === "merge"}
                onSelect={() => onChoice("merge")}
                title="همین کلاس خودم است"
                body="در گام بعد کلاس خودت را انتخاب می‌کنی و جفت‌ها را می‌بینی و تأیید می‌کنی؛ هیچ سابقه‌ای پاک نمی‌شود."
              />
            )}
          </>
        )}
      </div>
      {choice === "new" && !successor && predecessor && (
        <label htmlFor={archiveId} className="flex cursor-pointer items-start gap-3">
          <Checkbox
            id={archiveId}
            className="mt-1"
            checked={props.archives}
            onChange={(event) => props.onArchives(event.target.checked)}
          />
          <span className="grid min-w-0 flex-1">
            <span className="font-semibold">{`کلاس پارسالت «${predecessor.name}» بایگانی شود`}</span>
            <span className="text-muted-foreground text-sm">
              فقط‌خواندنی می‌شود و زیر «سال‌های قبل» می‌رود؛ هیچ حضور یا ارزیابی‌ای پاک نمی‌شود. پرونده‌ی هر دانش‌آموز
              در کلاس تازه «سال‌های قبل» او را نشان می‌دهد.
            </span>
          </span>
        </label>
      )}
      <div className="grid gap-2 rounded-md bg-muted p-3.5 text-sm">
        <p>
          نام، کد ملی و پایه را مدرسه نگه می‌دارد و اینجا فقط‌خواندنی می‌شوند. همه‌ی کارهای کلاس و یادداشت‌هایت مال
          خودت است.
        </p>
        <p>فهرست کامل کلاس، و اگر مدرسه ثبت کرده نیاز ویژه و وضعیت خانوادگی، به اپ تو می‌آید.</p>
        <p>مدرسه از آنچه تو در اپ ثبت می‌کنی هیچ چیز نمی‌بیند، مگر خودت برای این کلاس اجازه بدهی.</p>
        <p>یادداشت‌های تو هرگز به مدرسه نمی‌رسد.</p>
        <Button variant="text" className="justify-self-start" onClick={() => setReading(true)}>
          سیاست حریم خصوصی
        </Button>
      </div>
      {isReading && <LegalReader document={PRIVACY_POLICY} onClose={() => setReading(false)} />}
      {error && <ActionError>{error}</ActionError>}
      <div className="flex gap-2">
        <Button variant="secondary" className="flex-1" disabled={busy} onClick={props.onLater}>
          بعداً
        </Button>
        <Button className="flex-2" busy={busy || props.isLoading} onClick={props.onContinue}>
          {choice === "new" ? "بپذیر و کلاس را بساز" : "ادامه"}
        </Button>
      </div>
      <Decline busy={busy} onDecline={props.onDecline} />
    </div>
  );
}

function Decline({ busy, onDecline }: { busy: boolean; onDecline: () => void }) {
  const [isAsking, setAsking] = useState(false);
  if (!isAsking) {
    return (
      <Button
        variant="text"
        className="justify-self-center text-muted-foreground text-sm"
        disabled={busy}
        onClick={() => setAsking(true)}
      >
        نمی‌پذیرم
      </Button>
    );
  }
  return (
    <div className="grid gap-3 border-line border-t pt-4">
      <p>پیشنهاد رد شود؟ مدیر مدرسه در پنل می‌بیند که نپذیرفتی.</p>
      <div className="flex gap-2">
        <Button variant="secondary" className="flex-1" onClick={() => setAsking(false)}>
          نه
        </Button>
        <Button variant="destructive" className="flex-1" disabled={busy} onClick={onDecline}>
          رد پیشنهاد
        </Button>
      </div>
    </div>
  );
}
