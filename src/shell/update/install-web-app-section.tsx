import { CircleCheck, Download } from "lucide-react";
import { useEffect, useState, useSyncExternalStore } from "react";
import { hasInstallPrompt, onInstallPromptChange, showInstallPrompt } from "@/platform/install-prompt";
import { isPhoneShell } from "@/platform/native";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { SettingsSection } from "@/shell/controls/settings-section";

/** The card of the settings page that installs the application from a browser. The phone shell needs none. */
export function InstallWebAppSection() {
  return isPhoneShell() ? null : <InstallCard />;
}

function InstallCard() {
  const { canInstall, installed, install } = useInstallPrompt();
  const [isBusy, setBusy] = useState(false);

  async function press() {
    setBusy(true);
    await install().catch(() => undefined);
    setBusy(false);
  }

  return (
    <SettingsSection title="نصب روی دستگاه">
      {installed ? (
        <Notice tone="success" icon={CircleCheck} role="status">
          اپ روی دستگاهت نصب است.
        </Notice>
      ) : canInstall ? (
        <Button className="w-full" busy={isBusy} onClick={press}>
          <Download />
          نصب روی صفحه‌ی خانه
        </Button>
      ) : (
        <p className="px-1 text-muted-foreground text-sm">
          برای نصب، این صفحه را در مرورگر کروم باز کن و از منوی مرورگر گزینه‌ی «افزودن به صفحه‌ی اصلی» را بزن.
        </p>
      )}
    </SettingsSection>
  );
}

function useInstallPrompt() {
  const canInstall = useSyncExternalStore(onInstallPromptChange, hasInstallPrompt);
  const [installed, setInstalled] = useState(false);
  useEffect(() => {
    const hear = () => setInstalled(true);
    window.addEventListener("appinstalled", hear);
    return () => window.removeEventListener("appinstalled", hear);
  }, []);
  return { canInstall, installed, install: showInstallPrompt };
}
