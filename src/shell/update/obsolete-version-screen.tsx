import { TriangleAlert } from "lucide-react";
import { useState } from "react";
import { isPhoneShell } from "@/platform/native";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { versionService } from "@/shell/server/version-service";
import { parseReleaseNotes } from "./release-notes";
import { ReleaseNotesList } from "./release-notes-list";
import { STORE_FAILURE, useStorePage } from "./use-store-page";
import type { VersionNews } from "./use-version-news";
import { refreshToLatestVersion } from "./web-update";

/** Nothing closes it: this version can no longer be used. */
export function ObsoleteVersionScreen({ update }: { update: NonNullable<VersionNews["update"]> }) {
  const { versionName, releaseNotes, downloadUrl } = update.release;
  const notes = parseReleaseNotes(releaseNotes);
  return (
    <ResponsiveSheet
      open
      onClose={() => {}}
      variant="fullscreen"
      label="این نسخه دیگر کار نمی‌کند"
      closeOnBackdropClick={false}
      closeOnAndroidBack={false}
      bodyClassName="flex flex-col items-center justify-center gap-3 py-8 text-center"
    >
      <div aria-hidden className="empty-orb cat-sun mb-2">
        <TriangleAlert />
      </div>
      <h1 className="font-extrabold text-xl">این نسخه دیگر کار نمی‌کند</h1>
      <p>برای ادامه باید نسخه‌ی تازه را نصب کنی.</p>
      {versionName && (
        <p className="text-muted-foreground text-sm">
          نسخه‌ی <bdi dir="ltr">{versionName}</bdi>
        </p>
      )}
      {notes?.fallback && (
        <div className="max-h-[40vh] w-full max-w-sm overflow-y-auto rounded-md bg-muted p-4">
          {notes.items.length > 0 ? (
            <ReleaseNotesList items={notes.items} />
          ) : (
            <p className="whitespace-pre-line text-start text-sm">{notes.fallback}</p>
          )}
        </div>
      )}
      <div className="grid w-full max-w-sm gap-2">
        {!isPhoneShell() ? (
          <RefreshAction />
        ) : update.source === "bazaar" ? (
          <StoreAction />
        ) : downloadUrl ? (
          <Button size="lg" onClick={() => versionService.openDownload(downloadUrl)}>
            دانلود نسخه‌ی تازه
          </Button>
        ) : (
          <p>لینک دانلود در دسترس نیست. با پشتیبانی تماس بگیر.</p>
        )}
      </div>
      <p className="max-w-sm text-muted-foreground text-sm">
        {isPhoneShell()
          ? "اطلاعات کلاست روی همین گوشی محفوظ است و بعد از نصب نسخه‌ی تازه سر جایش می‌ماند."
          : "اطلاعات کلاست جایی نمی‌رود؛ با تازه‌سازی صفحه همه‌چیز سر جایش می‌ماند."}
      </p>
    </ResponsiveSheet>
  );
}

function StoreAction() {
  const { hasFailed, openStorePage } = useStorePage();
  return (
    <>
      <Button size="lg" onClick={openStorePage}>
        به‌روزرسانی از کافه بازار
      </Button>
      {hasFailed && <FailureLine>{STORE_FAILURE}</FailureLine>}
    </>
  );
}

const OUTCOMES = {
  failed: "نسخه‌ی تازه گرفته نشد. اینترنت را بررسی کن و دوباره بزن.",
  none: "نسخه‌ی تازه‌ای روی سرور پیدا نشد. کمی بعد دوباره بزن؛ اگر باز هم نشد با پشتیبانی تماس بگیر.",
};

function RefreshAction() {
  const [outcome, setOutcome] = useState<"running" | keyof typeof OUTCOMES>();
  async function refresh() {
    setOutcome("running");
    const result = await refreshToLatestVersion();
    if (result === "reload") window.location.reload();
    else if (result !== "applied") setOutcome(result);
  }
  const isRunning = outcome === "running";
  return (
    <>
      <Button size="lg" busy={isRunning} onClick={refresh}>
        تازه‌سازی صفحه
      </Button>
      {outcome && outcome !== "running" && <FailureLine>{OUTCOMES[outcome]}</FailureLine>}
    </>
  );
}

function FailureLine({ children }: { children: string }) {
  return (
    <p role="alert" className="text-destructive-foreground text-sm">
      {children}
    </p>
  );
}
