import { ChartColumn, ClipboardList, MessageCircle, Sparkles } from "lucide-react";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { SaveBar } from "@/shell/controls/save-bar";

const FEATURES = [
  { Icon: ClipboardList, tone: "cat-lagoon", label: "پرسش کلاسی و ثبت ارزشیابی" },
  { Icon: MessageCircle, tone: "cat-grape", label: "پیام هوشمند به والدین در شاد" },
  { Icon: ChartColumn, tone: "cat-leaf", label: "گزارش ماهانه و کارنامه توصیفی" },
  { Icon: Sparkles, tone: "cat-sun", label: "پیشنهاد جبران عقب‌ماندگی با AI" },
];

export function OnboardingWelcome() {
  const { goOn } = useOnboardingWay();
  return (
    <div className="flex flex-1 flex-col items-center gap-5">
      <img src="/img/logo.png" alt="" width={96} height={96} className="card rounded-xl" />
      <h2 className="font-extrabold text-2xl">دورویک معلم</h2>
      <p className="card p-4 text-center">
        دستیار روزانه معلم و دبیر برای مدیریت کلاس، تدریس، ارزشیابی و گزارش‌گیری — پس از دانلود محتوا، بدون
        نیاز به اینترنت.
      </p>
      <ul className="grid w-full gap-3">
        {FEATURES.map(({ Icon, tone, label }) => (
          <li key={label} className="flex items-center gap-3 font-semibold">
            <span className={cn("grid size-11 flex-none place-items-center rounded-full", tone)}>
              <Icon />
            </span>
            {label}
          </li>
        ))}
      </ul>
      <SaveBar className="save-bar-low mt-auto w-full">
        <Button size="lg" className="w-full" onClick={() => goOn("/onboarding/account")}>
          شروع راه‌اندازی
        </Button>
      </SaveBar>
    </div>
  );
}
