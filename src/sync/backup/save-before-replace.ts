import { currentTime } from "@/platform/clock";
import { type PhonePath, phoneFiles } from "@/platform/files";
import { isPhoneShell } from "@/platform/native";
import { downloadFile } from "@/shell/output/download-file";
import { textFile } from "@/shell/output/output-file";
import { OUTPUT_DIR_HINT } from "@/shell/output/output-messages";
import { jalaliDateString, jalaliOfDate } from "@/store/rules/dates";
import { exportText } from "./export-text";

export type PreReplaceBackupResult =
  | { ok: true; location: typeof OUTPUT_DIR_HINT | "download"; name: string }
  | { ok: false; reason: "failed" | "cancelled" };

interface PreReplaceOptions {
  /** Asks the teacher whether the browser has really stored the file: a page can't know. */
  confirmWebDownload: (name: string) => Promise<boolean>;
  fileName?: (time: Date) => string;
}

/** To be called before records are replaced or wiped: whoever gets another answer than `ok` leaves them untouched. */
export async function saveBackupBeforeReplace({
  confirmWebDownload,
  fileName = preReplaceFileName,
}: PreReplaceOptions): Promise<PreReplaceBackupResult> {
  const name = fileName(currentTime());
  try {
    const text = await exportText("json");
    if (isPhoneShell()) {
      const at: PhonePath = { folder: "documents", path: `Dorvik/${name}` };
      await phoneFiles.write(at, { text });
      if ((await phoneFiles.read(at)) !== text) return { ok: false, reason: "failed" };
      return { ok: true, location: OUTPUT_DIR_HINT, name };
    }
    downloadFile(textFile({ name, mime: "application/json", body: text }));
  } catch {
    return { ok: false, reason: "failed" };
  }
  return (await confirmWebDownload(name))
    ? { ok: true, location: "download", name }
    : { ok: false, reason: "cancelled" };
}

/** Callers with another reason put it in the place of "before-account-data". */
export function preReplaceFileName(time = currentTime()): string {
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()];
  const digits = clock.map((part) => String(part).padStart(2, "0")).join("");
  return `dorvik-before-account-data-${jalaliDateString(jalaliOfDate(time))}-${digits}.json`;
}
