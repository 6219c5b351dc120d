import { setGradingScale } from "@/assessment/grading-scale";
import { useGradingSetting } from "@/assessment/use-grading-scale";
import { ActionError } from "@/shell/controls/field";
import { Notice } from "@/shell/controls/notice";
import { OptionTile } from "@/shell/controls/option-tile";
import { getPerformanceLabel } from "@/shell/controls/performance-levels";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useWrite } from "@/shell/use-write";
import { formatScore, SCORE_BANDS } from "@/store/rules/scores";

const GRADING_SCALE_OPTIONS = [
  {
    value: "descriptive4",
    label: "توصیفی چهارسطحی",
    hint: "خیلی خوب، خوب، قابل قبول، نیاز به تلاش بیشتر",
  },
  { value: "numeric20", label: "نمره از ۲۰", hint: "نمره‌ی ۰ تا ۲۰؛ سطح از روی نمره ساخته می‌شود" },
] as const;

/** How the teacher marks her elementary classes. What is recorded stays as it was written. */
export function GradingSection() {
  const { setting, isLoading } = useGradingSetting();
  const { isBusy, error, run } = useWrite();
  return (
    <SettingsSection title="ارزشیابی" bare>
      {setting.activeIsSecondary && (
        <Notice tone="info">
          کلاس فعالت متوسطه است و همیشه «نمره از ۲۰» دارد. این تنظیم فقط کلاس‌های ابتدایی را عوض می‌کند.
        </Notice>
      )}
      <fieldset aria-label="نظام نمره" disabled={isLoading || isBusy} className="grid grid-cols-2 gap-2">
        {GRADING_SCALE_OPTIONS.map(({ value, ...texts }) => (
          <OptionTile
            key={value}
            {...texts}
            isChosen={value === setting.scale}
            onChoose={() => {
              if (value !== setting.scale) void run(() => setGradingScale(value), "ذخیره نشد");
            }}
          />
        ))}
      </fieldset>
      {setting.scale === "numeric20" && (
        <ul className="grid grid-cols-2 gap-x-2 px-1 text-sm">
          {SCORE_BANDS.map(({ level, min }, index) => (
            <li key={level}>
              {index < SCORE_BANDS.length - 1
                ? `${formatScore(min)} به بالا: `
                : `زیر ${formatScore(SCORE_BANDS[index - 1]?.min ?? 0)}: `}
              {getPerformanceLabel(level)}
            </li>
          ))}
        </ul>
      )}
      <p className="px-1 text-muted-foreground text-sm">
        عوض کردن این تنظیم ثبت‌های قبلی را تغییر نمی‌دهد؛ هر پرسش و آزمون همان‌طور می‌ماند که ثبت شد. فقط ثبت‌های
        تازه با شیوه‌ی انتخابی‌ات وارد و نمایش داده می‌شوند.
      </p>
      {error && <ActionError>{error}</ActionError>}
    </SettingsSection>
  );
}
