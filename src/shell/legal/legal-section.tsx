import { FileText, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { ListRow } from "@/shell/controls/list-row";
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
    <SettingsSection title="حریم خصوصی و قوانین" bare>
      <ul className="card rows [--rule-start:48px]">
        {DOCUMENTS.map(({ Icon, document }) => (
          <ListRow
            key={document.title}
            mark={<Icon aria-hidden className="text-primary-ink" />}
            title={document.title}
            onClick={() => setOpened(document)}
          />
        ))}
      </ul>
      {opened && <LegalReader document={opened} onClose={() => setOpened(undefined)} />}
    </SettingsSection>
  );
}
