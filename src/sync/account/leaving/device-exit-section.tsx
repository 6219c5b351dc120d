import { LogOut, Trash2 } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useLaterView } from "@/shell/use-later-view";
import { useSyncStatus } from "../../engine/use-sync-status";
import { useSyncAccountState } from "../use-sync-account-state";
import { DEVICE_EXIT_TEXT, type ExitMode } from "./device-exit-texts";

const loadSheet = () => import("./device-exit-sheet").then((module) => module.DeviceExitSheet);

/** The way off this device. What it costs depends on where else the teacher's records lie. */
export function DeviceExitSection({ onLeft }: { onLeft?: () => void }) {
  const { data: account, isLoading } = useSyncAccountState();
  const { reason } = useSyncStatus();
  const [isOpen, setOpen] = useState(false);
  const [openedMode, setOpenedMode] = useState<ExitMode>("account");
  const DeviceExitSheet = useLaterView(loadSheet, isOpen);
  if (isLoading) return null;

  // Once the account was deleted from another device, the last copy lies here.
  const hasAccount = account.phoneBound && reason !== "account_deleted";
  const accountMode = account.withdrawn ? "withdrawn" : "account";
  const mode = hasAccount ? accountMode : "no_account";
  const text = DEVICE_EXIT_TEXT[mode];
  return (
    <SettingsSection title={text.title}>
      <p className="px-1 text-muted-foreground text-sm">{text.card}</p>
      <Button
        variant={mode === "account" ? "secondary" : "destructive"}
        onClick={() => {
          setOpenedMode(mode);
          setOpen(true);
        }}
      >
        {mode === "account" ? <LogOut /> : <Trash2 />}
        {text.title}
      </Button>
      {DeviceExitSheet && (
        <DeviceExitSheet
          open={isOpen}
          mode={openedMode}
          onClose={() => setOpen(false)}
          {...(onLeft && { onLeft })}
        />
      )}
    </SettingsSection>
  );
}
