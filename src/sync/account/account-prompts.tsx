import { Cloud, Lock, X } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { LegalReader } from "@/shell/legal/legal-reader";
import { PRIVACY_POLICY } from "@/shell/legal/privacy-policy";
import {
  LEGACY_NOTICE_LINK,
  LEGACY_NOTICE_TEXT,
  PHONE_BANNER_TEXT,
  PHONE_SHEET_TITLE,
  READ_ONLY_BANNER_TEXT,
  READ_ONLY_BLOCKED_TEXT,
  READ_ONLY_BLOCKED_TITLE,
  READ_ONLY_EXPORT_BUTTON,
  READ_ONLY_REJOIN_BUTTON,
} from "../backup/account-data-texts";
import { useAccountPrompts } from "./account-prompts-state";
import { ExportSheet } from "./export-sheet";
import { RejoinSheet } from "./server-storage-sheets";
import { AccountSection } from "./sign-in/account-section";
import type { SyncAccountState } from "./use-sync-account-state";

interface AccountPromptsProps {
  account: SyncAccountState;
  hasNotice: boolean;
  isBindingPhone: boolean;
  onPhoneClose: () => void;
  /** A change was refused because this device may only be read. */
  isRefused: boolean;
  onRefusalRead: () => void;
}

/** The banners about the account, and the sheets that they lead to. */
export function AccountPrompts(props: AccountPromptsProps) {
  const { account, hasNotice, isBindingPhone, onPhoneClose, isRefused, onRefusalRead } = props;
  const [sheet, setSheet] = useState<"privacy" | "rejoin" | "export">();
  const close = () => setSheet(undefined);
  const leave = (next: typeof sheet) => () => {
    onRefusalRead();
    setSheet(next);
  };

  return (
    <>
      <div className="page pt-[calc(12px+env(safe-area-inset-top))] empty:hidden">
        {hasNotice && <LegacyNoticeBanner onRead={() => setSheet("privacy")} />}
        {account.withdrawn && (
          <ReadOnlyBanner onRejoin={() => setSheet("rejoin")} onExport={() => setSheet("export")} />
        )}
      </div>

      <ResponsiveSheet open={isRefused} onClose={onRefusalRead} title={READ_ONLY_BLOCKED_TITLE}>
        <p className="mb-4 text-muted-foreground">{READ_ONLY_BLOCKED_TEXT}</p>
        <div className="grid gap-2.5">
          <Button size="lg" onClick={leave("rejoin")}>
            {READ_ONLY_REJOIN_BUTTON}
          </Button>
          <Button variant="quiet" size="lg" onClick={leave("export")}>
            {READ_ONLY_EXPORT_BUTTON}
          </Button>
          <Button variant="secondary" size="lg" onClick={onRefusalRead}>
            باشه
          </Button>
        </div>
      </ResponsiveSheet>
      {sheet === "privacy" && <LegalReader document={PRIVACY_POLICY} onClose={close} />}
      <RejoinSheet open={sheet === "rejoin"} onClose={close} />
      <ExportSheet open={sheet === "export"} onClose={close} />
      <ResponsiveSheet open={isBindingPhone} onClose={onPhoneClose} title={PHONE_SHEET_TITLE}>
        <p className="mb-4 text-muted-foreground">{PHONE_BANNER_TEXT}</p>
        <AccountSection />
      </ResponsiveSheet>
    </>
  );
}

function LegacyNoticeBanner({ onRead }: { onRead: () => void }) {
  return (
    <Notice
      tone="info"
      icon={Cloud}
      role="status"
      action={
        <Button
          variant="ghost"
          size="icon"
          aria-label="بستن"
          className="-my-2 -me-2 flex-none text-inherit"
          onClick={() => useAccountPrompts.setState({ notice: "closed" })}
        >
          <X />
        </Button>
      }
    >
      {LEGACY_NOTICE_TEXT}{" "}
      <Button variant="text" className="text-inherit" onClick={onRead}>
        {LEGACY_NOTICE_LINK}
      </Button>
    </Notice>
  );
}

function ReadOnlyBanner({ onRejoin, onExport }: { onRejoin: () => void; onExport: () => void }) {
  return (
    <Notice
      tone="warning"
      icon={Lock}
      role="status"
      action={
        <div className="flex gap-2">
          <Button variant="outline" size="sm" className="border-current text-inherit" onClick={onRejoin}>
            {READ_ONLY_REJOIN_BUTTON}
          </Button>
          <Button variant="outline" size="sm" className="border-current text-inherit" onClick={onExport}>
            {READ_ONLY_EXPORT_BUTTON}
          </Button>
        </div>
      }
    >
      {READ_ONLY_BANNER_TEXT}
    </Notice>
  );
}
