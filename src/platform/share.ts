import { isPhoneShell, openShareSheet } from "./native";

/** "unavailable": no share sheet took it, so the caller goes another way, such as the clipboard or a download. */
export type ShareOutcome = "shared" | "cancelled" | "unavailable";

/** A browser opens its share sheet only straight from a tap: wait for nothing before this. */
export async function shareText(text: string): Promise<ShareOutcome> {
  return outcomeOf(isPhoneShell() ? openShareSheet({ text }) : openBrowserSheet({ text }));
}

/** For browsers. In the phone shell a file goes through `deliverOutputFile`. */
export async function shareFileInBrowser(file: File, title: string): Promise<ShareOutcome> {
  return outcomeOf(openBrowserSheet({ files: [file], title }));
}

function openBrowserSheet(data: ShareData): Promise<void> {
  const isOffered = typeof navigator.share === "function" && (!data.files || navigator.canShare?.(data));
  return isOffered ? navigator.share(data) : Promise.reject(new Error("There is no share sheet."));
}

async function outcomeOf(sheet: Promise<void>): Promise<ShareOutcome> {
  try {
    await sheet;
    return "shared";
  } catch (error) {
    return isShareCancelled(error) ? "cancelled" : "unavailable";
  }
}

/** The teacher has closed the sheet without a choice: browsers name the error so, the phone writes it. */
export function isShareCancelled(error: unknown): boolean {
  return error instanceof Error && (error.name === "AbortError" || /cancel/i.test(error.message));
}
