import { isPhoneShell } from "@/platform/native";
import { shareFileInBrowser } from "@/platform/share";
import { deliverOutputFile } from "@/shell/output/deliver-output-file";
import { downloadBlob } from "@/shell/output/download-file";
import { binaryFile } from "@/shell/output/output-file";
import { blobToBase64 } from "@/shell/print/blob-to-base64";
import { rawFetch } from "@/shell/server/raw-fetch";
import type { Worksheet } from "@/store/core/records";

type WorksheetShareResult = "shared" | "cancelled" | "saved" | "error";

const LONGEST_ENDING = 4;

/** Hands the worksheet's file to a share sheet; where none takes it, it becomes a download. Never rejects. */
export async function shareWorksheetFile({
  title,
  fileUrl,
}: Pick<Worksheet, "title" | "fileUrl">): Promise<WorksheetShareResult> {
  try {
    const response = await rawFetch(fileUrl);
    if (!response.ok) return "error";
    const content = await response.blob();
    const type = content.type || "image/png";
    const name = `${title}.${endingOf(fileUrl, type)}`;
    if (isPhoneShell()) {
      const file = binaryFile({ name, mime: type, base64: await blobToBase64(content) });
      const { result } = await deliverOutputFile(file, "share");
      return result === "shared" || result === "cancelled" ? result : "error";
    }
    const outcome = await shareFileInBrowser(new File([content], name, { type }), title);
    if (outcome !== "unavailable") return outcome;
    downloadBlob(content, name);
    return "saved";
  } catch {
    return "error";
  }
}

function endingOf(fileUrl: string, type: string): string {
  const [, ending = ""] = /\.([^.]*)$/.exec(fileUrl) ?? [];
  const isEnding = ending !== "" && ending.length <= LONGEST_ENDING;
  return isEnding ? ending : (type.split("/").pop() ?? "");
}
