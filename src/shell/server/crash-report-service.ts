import { withLockIfFree } from "@/platform/locks";
import { browserStorage } from "@/platform/storage";
import { now } from "@/store/core/ids";
import { repositories } from "@/store/repositories/repositories";
import { deviceService } from "./device-service";
import { getInstalledVersion } from "./installed-version";
import { postFromAnyone } from "./post-from-anyone";
import { sanitizeText } from "./sanitize-text";

const QUEUE_KEY = "crash_queue";
const QUEUE_LIMIT = 20;
const BATCH_SIZE = 10;

type CrashKind = "unhandled" | "rejection" | "render";

interface CrashReport {
  name: string;
  message: string;
  stack: string;
  /** The page's address without its query, which may name a student. */
  context: string;
  kind: CrashKind;
  occurredAt: string;
}

/** Errors wait in browser storage, written before anything else can fail, and travel at the next start. */
export const crashReportService = {
  /** Never throws. */
  capture(thrown: unknown, kind: CrashKind = "render"): void {
    try {
      const queue = [...readQueue(), describe(thrown, kind)];
      browserStorage.writeJson(QUEUE_KEY, queue.slice(-QUEUE_LIMIT));
    } catch {
      // What can't be described is lost; the page must not suffer twice.
    }
  },

  /** Sends the oldest reports. Never rejects; one tab at a time does it. */
  async flush(): Promise<void> {
    if (readQueue().length) await withLockIfFree("dorvik-crash-reports", sendOldest).catch(() => undefined);
  },
};

/** The first step of every start, so that the errors of the others are caught. */
export function installGlobalCrashHandlers(): void {
  window.addEventListener("error", captureError);
  window.addEventListener("unhandledrejection", captureRejection);
}

function captureError({ error, message }: ErrorEvent): void {
  crashReportService.capture(error ?? message, "unhandled");
}

function captureRejection({ reason }: PromiseRejectionEvent): void {
  crashReportService.capture(reason, "rejection");
}

async function sendOldest(): Promise<void> {
  const reports = readQueue().slice(0, BATCH_SIZE);
  const [installed, settings] = await Promise.all([
    getInstalledVersion(),
    repositories.appSettings.getSettings().catch(() => null),
  ]);
  const sender = {
    deviceId: settings?.deviceId ?? null,
    platform: deviceService.detectPlatform(),
    appVersion: installed.name,
    versionCode: installed.code,
  };
  await postFromAnyone("/crash", { reports: reports.map((report) => ({ ...report, ...sender })) });
  dropSent(reports);
}

/** By content, not by number: meanwhile new errors may have pushed sent ones out. */
function dropSent(reports: readonly CrashReport[]): void {
  const sent = reports.map((report) => JSON.stringify(report));
  const left = readQueue().filter((report) => {
    const index = sent.indexOf(JSON.stringify(report));
    if (index >= 0) sent.splice(index, 1);
    return index < 0;
  });
  if (left.length) browserStorage.writeJson(QUEUE_KEY, left);
  else browserStorage.remove(QUEUE_KEY);
}

function readQueue(): CrashReport[] {
  const queue = browserStorage.readJson(QUEUE_KEY);
  return Array.isArray(queue) ? queue : [];
}

function describe(thrown: unknown, kind: CrashKind): CrashReport {
  const error = thrown instanceof Error ? thrown : new Error(String(thrown));
  return {
    name: (error.name || "Error").slice(0, 100),
    message: sanitizeText(messageOf(error)),
    stack: framesOf(error),
    context: location.pathname.slice(0, 120),
    kind,
    occurredAt: now(),
  };
}

/** The parser of JSON quotes the text it was reading, whose own quotation marks would end the masks too early. */
function messageOf({ name, message }: Error): string {
  return name === "SyntaxError" ? message.replace(/["'].*["']/s, "[…]") : message;
}

function framesOf({ stack = "" }: Error): string {
  return stack
    .split("\n")
    .map((line) => line.trim())
    .filter((line) => line.startsWith("at "))
    .slice(0, 12)
    .map((line) => line.replace(/\?[^\s)]*/g, ""))
    .join("\n")
    .slice(0, 3000);
}
