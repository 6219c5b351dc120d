import { ShieldCheck } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { useWrite } from "@/shell/use-write";

interface AiConsentSheetProps {
  open: boolean;
  /** What the data are needed for. */
  description?: string;
  /** Stores the consent; while that fails the sheet stays open. */
  onConfirm: () => Promise<void>;
  onClose: () => void;
}

/** Asks whether data about students may go to the language model. Its state is that of `useAiConsentGate`. */
export function AiConsentSheet({ open, ...question }: AiConsentSheetProps) {
  const opening = useOpeningCount(open);
  return (
    <ResponsiveSheet open={open} onClose={question.onClose} title="اجازه‌ی استفاده از اطلاعات دانش‌آموز">
      <ConsentQuestion key={opening} {...question} />
    </ResponsiveSheet>
  );
}

function ConsentQuestion({
  description = "برای انجام این کار، هوش مصنوعی به اطلاعات این دانش‌آموز نیاز دارد.",
  onConfirm,
  onClose,
}: Omit<AiConsentSheetProps, "open">) {
  const [isTicked, setTicked] = useState(false);
  const { isBusy, error, run } = useWrite();
  return (
    <div className="grid gap-3">
      <div className="flex items-center gap-3">
        <span className="avatar-chip bg-accent text-primary-ink">
          <ShieldCheck aria-hidden />
        </span>
        <p className="min-w-0 flex-1 font-medium">{description}</p>
      </div>
      <p className="text-muted-foreground text-sm">
        این اطلاعات — مثل نام کوچک، وضعیت حضور، یادداشت‌های رفتاری و عملکرد درسی — برای تولید متن به سرویس هوش
        مصنوعی فرستاده می‌شود. بدون اجازه‌ی تو این کار انجام نمی‌شود. هر وقت خواستی می‌توانی از تنظیمات ← حریم
        خصوصی خاموشش کنی.
      </p>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the label's first child. */}
      <label className="flex min-h-12 cursor-pointer items-center gap-3 rounded-md bg-muted px-3.5 py-2.5 font-medium">
        <Checkbox checked={isTicked} onChange={(event) => setTicked(event.target.checked)} />
        <span>اجازه می‌دهم هوش مصنوعی از اطلاعات دانش‌آموزان استفاده کند</span>
      </label>
      {error && <ActionError>{error}</ActionError>}
      <div className="grid gap-2">
        <Button
          size="lg"
          busy={isBusy}
          disabled={!isTicked}
          onClick={() => void run(onConfirm, () => "ذخیره نشد — دوباره تلاش کن")}
        >
          اجازه می‌دهم و ادامه
        </Button>
        <Button variant="secondary" size="lg" onClick={onClose}>
          الان نه
        </Button>
      </div>
    </div>
  );
}
