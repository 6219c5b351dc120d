import { currentTime } from "@/platform/clock";
import { deliverOutputFile, type OutputDelivery, type OutputMode } from "@/shell/output/deliver-output-file";
import { type TextOutputFile, textFile } from "@/shell/output/output-file";
import { jalaliDateString, jalaliOfDate } from "@/store/rules/dates";
import type { ExportKind } from "./account-data-texts";
import { exportText } from "./export-text";

/** Hands the teacher a file of her data. Never rejects, and also works where nothing can be recorded. */
export async function exportData(kind: ExportKind, mode: OutputMode = "share"): Promise<OutputDelivery> {
  try {
    // The day's second backup doesn't replace the first, which may be the fuller one.
    return await deliverOutputFile(await buildExportFile(kind), mode, { keepEarlier: kind === "json" });
  } catch {
    return { result: "error", location: "" };
  }
}

export async function buildExportFile(kind: ExportKind, now = currentTime()): Promise<TextOutputFile> {
  const day = jalaliDateString(jalaliOfDate(now));
  const body = await exportText(kind);
  return kind === "json"
    ? textFile({ name: `dorvik-data-${day}.json`, mime: "application/json", body })
    : textFile({ name: `dorvik-${kind}-${day}.csv`, mime: "text/csv", body });
}
