import { Check, Copy, Share2 } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useTextSharing } from "./use-text-sharing";

interface ShareTextPanelProps {
  text: string;
  copyLabel: string;
}

/** A message as the parents will read it, with the two ways to the messenger. */
export function ShareTextPanel({ text, copyLabel }: ShareTextPanelProps) {
  const { isSharing, hasCopied, hasFailed, share, copy } = useTextSharing(text);
  return (
    <>
      <p className="wrap-anywhere max-h-[40vh] overflow-y-auto whitespace-pre-line rounded-md bg-muted px-4 py-3 text-sm">
        {text}
      </p>
      {hasFailed && <ActionError>انجام نشد — دوباره تلاش کن یا متن را دستی کپی کن</ActionError>}
      <div className="grid grid-cols-2 gap-2">
        <Button size="lg" className="px-3 text-base" busy={isSharing} onClick={share}>
          <Share2 aria-hidden />
          اشتراک‌گذاری
        </Button>
        <Button size="lg" variant="secondary" className="px-3 text-base" onClick={copy}>
          {hasCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
          <span aria-live="polite">{hasCopied ? "کپی شد" : copyLabel}</span>
        </Button>
      </div>
    </>
  );
}
