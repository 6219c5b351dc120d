import { isPhoneShell } from "./native";
import { SmsOtpPlugin } from "./native-modules";

/** The text on the clipboard, null when there is none or reading is refused. */
export async function readClipboard(): Promise<string | null> {
  try {
    const text = isPhoneShell()
      ? (await SmsOtpPlugin.readClipboard()).text
      : await navigator.clipboard.readText();
    return text || null;
  } catch {
    return null;
  }
}

/** Whether the text has reached the clipboard. */
export async function copyToClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}
