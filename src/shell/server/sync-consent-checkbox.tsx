import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import type { ConsentText } from "@/shell/legal/consent-reader";
import { useLaterView } from "@/shell/use-later-view";

const loadReader = () => import("@/shell/legal/consent-reader").then((module) => module.ConsentReader);

/** On the button that asks for a code. */
export const SEND_CODE = "ارسال کد";

interface SyncConsentCheckboxProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** The consent without which no code is asked for, with links to the legal texts. */
export function SyncConsentCheckbox({ checked, onChange }: SyncConsentCheckboxProps) {
  const [reading, setReading] = useState<ConsentText>();
  const ConsentReader = useLaterView(loadReader, reading !== undefined);
  const linkTo = (text: ConsentText, name: string) => (
    <Button variant="text" onClick={() => setReading(text)}>
      {name}
    </Button>
  );
  return (
    <>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the label's first child. */}
      <label className="flex items-start gap-3 text-sm leading-[1.9]">
        <Checkbox checked={checked} onChange={(event) => onChange(event.target.checked)} className="mt-0.5" />
        <span>
          {linkTo("privacy", "حریم خصوصی")} و {linkTo("terms", "شرایط استفاده")}{" "}
          {"را خواندم و می‌پذیرم؛ اطلاعات دورویک روی گوشی و سرور دورویک نگه داشته می‌شود."}
        </span>
      </label>
      {ConsentReader && reading && <ConsentReader text={reading} onClose={() => setReading(undefined)} />}
    </>
  );
}
