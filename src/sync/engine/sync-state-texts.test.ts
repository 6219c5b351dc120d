import { describe, expect, test } from "vitest";
import { getServerSyncStatus, type SyncStatus } from "@/shell/status/sync-status";
import {
  accountRestoreErrorCode,
  accountRestoreErrorText,
  type FailedRestore,
} from "./account-restore-texts";
import {
  describeSyncState,
  initialUploadPercent,
  initialUploadText,
  retryMomentText,
} from "./sync-state-texts";

const NOW = new Date(2026, 10, 9, 14, 30).getTime();
const HOUR = 3_600_000;

test.each<[string, Partial<SyncStatus>, string, string]>([
  ["all sent", { phase: "idle" }, "ok", "همه‌چیز همگام است"],
  ["unsent changes", { phase: "idle", queued: 12 }, "wait", "۱۲ تغییر در انتظار ارسال"],
  [
    "no network, whatever waits",
    { phase: "stopped", reason: "backoff", queued: 12 },
    "wait",
    "اتصال برقرار نشد؛ کمی بعد خودش دوباره تلاش می‌کند",
  ],
  [
    "the first upload",
    { phase: "running", initialUpload: { sent: 1, total: 2 } },
    "busy",
    "در حال فرستادن اطلاعات این گوشی به سرور…",
  ],
  [
    "too many requests, until an hour that is known",
    { phase: "stopped", reason: "rate_limited", nextRetryAt: NOW + HOUR },
    "wait",
    "امروز بیش از حد درخواست همگام‌سازی فرستاده شده؛ از ساعت ۱۵:۳۰ خودش ادامه می‌دهد",
  ],
  [
    "too many requests, until an hour that has passed",
    { phase: "stopped", reason: "rate_limited", nextRetryAt: NOW - HOUR },
    "wait",
    "درخواست‌های همگام‌سازی زیاد شد؛ کمی بعد خودش ادامه می‌دهد",
  ],
  ["off", { phase: "off", queued: 3 }, "wait", "همگام‌سازی خاموش است"],
])("state: %s", (_, fields, tone, text) => {
  expect(describeSyncState({ ...getServerSyncStatus(), ...fields }, NOW)).toEqual({ tone, text });
});

test.each([
  ["later today", 9 * HOUR, "ساعت ۲۳:۳۰"],
  ["tomorrow, though in ten hours", 10 * HOUR, "فردا ساعت ۰۰:۳۰"],
  ["in fifty hours", 50 * HOUR, "۳ روز دیگر، ساعت ۱۶:۳۰"],
])("a moment %s", (_, wait, text) => {
  expect(retryMomentText(NOW + wait, NOW)).toBe(text);
});

test("more rows may go up than were counted", () => {
  expect(initialUploadPercent({ sent: 5, total: 0 })).toBe(100);
  expect(initialUploadText({ sent: 7, total: 3 })).toBe("فرستادن اطلاعات این گوشی به سرور: ۱۰۰٪ (۳ از ۳)");
});

describe("why an account's records did not come", () => {
  test.each<[string, FailedRestore, string, string]>([
    [
      "no network",
      { reason: "backoff", detail: { http: 0, code: "network" } },
      "اینترنت وصل نیست",
      "network",
    ],
    [
      "a server that gives way",
      { reason: "backoff", detail: { http: 503, code: "unknown" } },
      "سرور پاسخ درستی نداد",
      "503 unknown",
    ],
    [
      "the day's share is used up",
      {
        reason: "rate_limited",
        retryAfterMs: 10 * HOUR,
        detail: { http: 429, code: "rate_limited", scope: "full_pull_daily", limit: 5 },
      },
      "امروز بیش از حد اطلاعات کامل این حساب گرفته شده است (سقف روزانه ۵ بار). از فردا ساعت ۰۰:۳۰ دوباره امتحان کن؛ ",
      "429 rate_limited",
    ],
    ["a skipped round", { reason: "busy" }, "برنامه مشغول کار دیگری است", "busy"],
  ])("%s", (_, failure, part, code) => {
    const text = accountRestoreErrorText(failure, NOW);
    expect(text).toContain(part);
    expect(text).toMatch(/چیزی از دست نرفته است\.$/);
    expect(accountRestoreErrorCode(failure)).toBe(code);
  });
});
