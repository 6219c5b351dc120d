import { csvText } from "@/shell/output/csv";
import type { ExportKind } from "./account-data-texts";
import { buildBackupPayload } from "./backup-payload";
import { attendanceTable, examTable } from "./export-tables";

export async function writeExport(kind: ExportKind): Promise<string> {
  if (kind === "json") return JSON.stringify(await buildBackupPayload(), null, 2);
  return csvText(await (kind === "attendance" ? attendanceTable() : examTable()));
}
