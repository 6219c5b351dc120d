import { Clock, CloudUpload, LogIn, X } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { patchSyncStatus, type SyncStatus } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { ReloginSheet } from "@/sync/account/sign-in/relogin-sheet";
import { acknowledgeLost } from "@/sync/engine/acknowledge-lost";
import {
  clockSkewNotice,
  lostNoticeText,
  needsRelogin,
  RELOGIN_BANNER_BUTTON,
  reloginHeadline,
} from "@/sync/engine/sync-texts";
import { Toast } from "./toast";

const TOAST_MS = 6000;

/** The banners and toasts of synchronisation. */
export function SyncNews({ status }: { status: SyncStatus }) {
  const { clockSkewMs, initialUpload, queued, lost, classroomNotice } = status;
  const [isSigningIn, setSigningIn] = useState(false);

  const acknowledge = () => void acknowledgeLost(db, lost);
  const clearNotice = () => patchSyncStatus({ classroomNotice: null });
  useExpiry(lost, acknowledge);
  useExpiry(classroomNotice, clearNotice);

  return (
    <>
      <div className="page pt-[calc(12px+env(safe-area-inset-top))] empty:hidden">
        <ClockSkewBanner clockSkewMs={clockSkewMs} />
        <InitialUploadBadge initialUpload={initialUpload} />
        {needsRelogin(status) && <ReloginBanner queued={queued} onSignIn={() => setSigningIn(true)} />}
      </div>
      {lost > 0 ? (
        <SyncToast text={lostNoticeText(lost)} onClose={acknowledge} />
      ) : (
        classroomNotice && <SyncToast text={classroomNotice} onClose={clearNotice} />
      )}
      <ReloginSheet open={isSigningIn} onClose={() => setSigningIn(false)} queued={queued} />
    </>
  );
}

/** Runs `expire` some seconds after `news` has become what it is, unless it changes or ends before. */
function useExpiry(news: string | number | null, expire: () => void) {
  const end = useEffectEvent(expire);
  useEffect(() => {
    if (!news) return;
    const timer = setTimeout(() => end(), TOAST_MS);
    return () => clearTimeout(timer);
  }, [news]);
}

function ClockSkewBanner({ clockSkewMs }: Pick<SyncStatus, "clockSkewMs">) {
  const notice = clockSkewNotice(clockSkewMs);
  if (!notice) return null;
  return (
    <Notice tone="warning" icon={Clock} role="status">
      {notice}
    </Notice>
  );
}

function InitialUploadBadge({ initialUpload }: Pick<SyncStatus, "initialUpload">) {
  if (!initialUpload) return null;
  return (
    <span
      role="status"
      aria-label="در حال فرستادن اطلاعات این گوشی به سرور"
      className="badge badge-info justify-self-start"
    >
      <CloudUpload aria-hidden className="size-4 motion-safe:animate-pulse" />
    </span>
  );
}

function ReloginBanner({ queued, onSignIn }: { queued: number; onSignIn: () => void }) {
  return (
    <Notice
      tone="destructive"
      role="alert"
      action={
        <Button variant="outline" size="sm" className="border-current text-inherit" onClick={onSignIn}>
          <LogIn aria-hidden />
          {RELOGIN_BANNER_BUTTON}
        </Button>
      }
    >
      {reloginHeadline(queued)}
    </Notice>
  );
}

function SyncToast({ text, onClose }: { text: string; onClose: () => void }) {
  return (
    // A press beside an open dialog would close it.
    <Toast className="pointer-events-auto py-1 pe-1 in-data-scroll-locked:pointer-events-none">
      {text}
      <Button
        variant="ghost"
        size="icon"
        aria-label="بستن"
        className="flex-none text-inherit"
        onClick={onClose}
      >
        <X />
      </Button>
    </Toast>
  );
}
