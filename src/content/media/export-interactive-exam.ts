import { openShareSheet } from "@/platform/native";
import { deliverOutputFile, type OutputPlatform } from "@/shell/output/deliver-output-file";
import { textFile } from "@/shell/output/output-file";
import { rawFetch } from "@/shell/server/raw-fetch";

export type InteractiveExportResult = "shared" | "downloaded" | "cancelled" | "error";

export const UNNAMED_EXAM = "آزمون تعاملی";
const NAME_LENGTH = 80;

/** What an export needs of the device, each replaceable. */
interface ExportSteps extends OutputPlatform {
  fetchText: (uri: string) => Promise<string>;
}

/** Hands the exam on as a file: to the phone's share sheet, or to the browser's downloads. Never rejects. */
export async function exportInteractiveExam(
  uri: string,
  title: string,
  { fetchText = fetchExam, share = openShareSheet, ...platform }: Partial<ExportSteps> = {},
): Promise<InteractiveExportResult> {
  try {
    const file = textFile({
      name: `${examFileName(title)}.html`,
      mime: "text/html",
      body: await fetchText(uri),
    });
    const { result } = await deliverOutputFile(file, "share", {
      ...platform,
      dialogTitle: "ذخیره یا فرستادن آزمون",
      share: (shared) => share({ ...shared, title }),
    });
    return result === "saved" ? "error" : result;
  } catch {
    return "error";
  }
}

/** The exam's document as it was published; one without content is none. */
export async function fetchExam(uri: string): Promise<string> {
  const response = await rawFetch(uri);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const text = await response.text();
  if (text.trim() === "") throw new Error("The exam has no content.");
  return text;
}

function examFileName(title: string): string {
  const plain = title
    .replace(/[\\/:*?"<>|]/g, " ")
    .replace(/\s+/g, " ")
    .trim();
  return plain.slice(0, NAME_LENGTH) || UNNAMED_EXAM;
}
