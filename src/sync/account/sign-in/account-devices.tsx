import { MonitorSmartphone, Trash2 } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ListRow } from "@/shell/controls/list-row";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useFocusFirst } from "@/shell/controls/use-focus-first";
import type { AccountDevice } from "@/shell/server/device-answers";
import { formatDateWithTime } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";

export interface AccountDevices {
  devices: AccountDevice[];
  /** The most that may be signed in at once. */
  limit: number;
}

interface DeviceListProps extends AccountDevices {
  isBusy: boolean;
  error: string | undefined;
  onRevoke: (id: string) => void;
  onClose: () => void;
}

const PLATFORMS: Readonly<Record<string, string>> = {
  android: "گوشی اندروید",
  "school-web": "دورویک مدرسه (مرورگر)",
  web: "مرورگر",
};

/** The devices that are signed in to the account. The others can be signed out from here. */
export function DeviceList({ devices, limit, isBusy, error, onRevoke, onClose }: DeviceListProps) {
  const backButton = useFocusFirst<HTMLButtonElement>();
  return (
    <SettingsSection title="دستگاه‌های من">
      <p className="text-muted-foreground text-sm">
        حداکثر {toPersianDigits(limit)} دستگاه هم‌زمان. اگر بیشتر شود، قدیمی‌ترین خودکار خارج می‌شود.
      </p>
      <ul className="rows -mx-3 [--rule-start:48px]">
        {devices.map(({ id, label, platform, isCurrent, lastSeenAt }) => (
          <ListRow
            key={id}
            mark={<MonitorSmartphone aria-hidden className="flex-none text-primary-ink" />}
            title={label || PLATFORMS[platform] || platform}
            detail={lastSeenAt && `آخرین بار: ${formatDateWithTime(lastSeenAt)}`}
            end={
              isCurrent ? (
                <span className="badge badge-info">همین گوشی</span>
              ) : (
                <Button
                  variant="ghost"
                  size="icon"
                  aria-label="حذف دستگاه"
                  className="-me-2.5 text-destructive-foreground"
                  disabled={isBusy}
                  onClick={() => onRevoke(id)}
                >
                  <Trash2 />
                </Button>
              )
            }
          />
        ))}
      </ul>
      {error && <ActionError>{error}</ActionError>}
      <Button ref={backButton} variant="secondary" onClick={onClose}>
        بازگشت
      </Button>
    </SettingsSection>
  );
}
