import { ChevronLeft, FileText, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { SettingsSection } from "@/shell/controls/settings-section";
import type { LegalDocument } from "./legal-document";
import { LegalReader } from "./legal-reader";
import { PRIVACY_POLICY } from "./privacy-policy";
import { TERMS_OF_USE } from "./terms-of-use";

const DOCUMENTS = [
  { Icon: ShieldCheck, document: PRIVACY_POLICY },
  { Icon: FileText, document: TERMS_OF_USE },
];

/** The card of the settings page that opens the legal texts. */
export function LegalSection() {
  const [opened, setOpened] = useState<LegalDocument>();
  return (
    <SettingsSection title="حریم خصوصی و قوانین">
      <div className="rows [--rule-start:40px]">
        {DOCUMENTS.map(({ Icon, document }) => (
          <button
            key={document.title}
            type="button"
            onClick={() => setOpened(document)}
            className="flex tall-14 w-full items-center gap-3 rounded-sm px-2 text-start font-semibold active:bg-muted"
          >
            <Icon className="size-5 text-primary-ink" />
            <span className="flex-1">{document.title}</span>
            <ChevronLeft className="size-5 text-muted-foreground" />
          </button>
        ))}
      </div>
      {opened && <LegalReader document={opened} onClose={() => setOpened(undefined)} />}
    </SettingsSection>
  );
}
