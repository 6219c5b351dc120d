export type CrashKind = "unhandled" | "rejection" | "render";

export interface CrashReportService {
  capture(error: unknown, kind?: CrashKind): void;
  /** Sends the oldest reports. Never rejects. */
  flush(): Promise<void>;
}

/** Keeps and sends nothing yet: errors reach only the console. */
export const crashReportService: CrashReportService = {
  capture() {},
  async flush() {},
};

/** The first step of every start, so that the errors of the others are caught. Nothing is caught yet. */
export function installGlobalCrashHandlers(): void {}
