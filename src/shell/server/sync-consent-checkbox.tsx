import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import type { LegalDocument } from "@/shell/legal/legal-document";
import { LegalReader } from "@/shell/legal/legal-reader";
import { PRIVACY_POLICY } from "@/shell/legal/privacy-policy";
import { TERMS_OF_USE } from "@/shell/legal/terms-of-use";

/** On the button that asks for a code. */
export const SEND_CODE = "ارسال کد";

interface SyncConsentCheckboxProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** The consent without which no code is asked for, with links to the legal texts. */
export function SyncConsentCheckbox({ checked, onChange }: SyncConsentCheckboxProps) {
  const [reading, setReading] = useState<LegalDocument>();
  const linkTo = (text: LegalDocument, name: string) => (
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
          {linkTo(PRIVACY_POLICY, "حریم خصوصی")} و {linkTo(TERMS_OF_USE, "شرایط استفاده")}{" "}
          {"را خواندم و می‌پذیرم؛ اطلاعات دورویک روی گوشی و سرور دورویک نگه داشته می‌شود."}
        </span>
      </label>
      {reading && <LegalReader document={reading} onClose={() => setReading(undefined)} />}
    </>
  );
}
