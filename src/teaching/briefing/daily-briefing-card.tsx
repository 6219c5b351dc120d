import { CircleAlert, ListChecks, type LucideIcon, Sparkles, Sun } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { Spinner } from "@/shell/controls/button";
import { Fold } from "@/shell/controls/fold";
import { Notice } from "@/shell/controls/notice";
import { toPersianDigits } from "@/store/rules/digits";
import { ConsentLink } from "./consent-link";
import { type BriefingInput, type BriefingView, dailyBriefingFlow } from "./daily-briefing-flow";
import type { DailyBriefing } from "./stored-briefing";

/** A short look at the day, written by the model. Where there is none the card is empty, and its place is the caller's. */
export function DailyBriefingCard(input: BriefingInput) {
  const [view, setView] = useState<BriefingView>();
  const open = useEffectEvent((isCancelled: () => boolean) => dailyBriefingFlow.open(input, isCancelled));
  useEffect(() => {
    let isCancelled = false;
    open(() => isCancelled).then(
      (answer) => isCancelled || answer.state === "aborted" || setView(answer),
      () => isCancelled || setView({ state: "silent" }),
    );
    return () => {
      isCancelled = true;
    };
  }, []);

  if (!view) {
    return (
      <p
        role="status"
        className="card flex min-h-[58px] items-center gap-2.5 px-4 py-2 text-muted-foreground"
      >
        <Spinner />
        آماده سازی خلاصه امروز...
      </p>
    );
  }
  if (view.state === "ready") return <Briefing {...view.briefing} />;
  return view.state === "error" && view.error === "consent_required" && <ConsentLink />;
}

function Briefing({ greeting, points, focus }: DailyBriefing) {
  return (
    <Fold icon={Sparkles} title="خلاصه هوشمند امروز">
      <div className="grid gap-2.5">
        {greeting && <Line icon={Sun}>{greeting}</Line>}
        {points.length > 0 && (
          <ul className="grid gap-2.5">
            {points.map((point) => (
              <li key={point}>
                <Line icon={ListChecks}>{point}</Line>
              </li>
            ))}
          </ul>
        )}
        {focus && (
          <Notice tone="warning" icon={CircleAlert}>
            {toPersianDigits(focus)}
          </Notice>
        )}
      </div>
    </Fold>
  );
}

function Line({ icon: Icon, children }: { icon: LucideIcon; children: string }) {
  return (
    <p className="flex items-start gap-2.5">
      <Icon aria-hidden className="mt-1 flex-none text-primary-ink" />
      <span className="wrap-anywhere min-w-0">{toPersianDigits(children)}</span>
    </p>
  );
}
