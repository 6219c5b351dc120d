import { type PluginListenerHandle, registerPlugin } from "@capacitor/core";
import type { SpeechRecognitionPlugin } from "@capacitor-community/speech-recognition";

// Fetched on demand only, through `native-modules.ts` and `speech-recognition.ts`.

export interface SmsOtpModule {
  startSmsCodeHint(): Promise<void>;
  stopSmsCodeHint(): Promise<void>;
  readClipboard(): Promise<{ text: string }>;
  addListener(event: "smsOtp", listener: (sms: { text: string }) => void): Promise<PluginListenerHandle>;
}

export interface SystemBarColorModule {
  /** `color` is "#" and six lower-case hexadecimal digits. */
  set(look: { color: string; darkIcons: boolean }): Promise<void>;
  getFontScale(): Promise<{ scale: number }>;
}

/** Its failures may carry a `code`. */
export interface DorvikStoreModule {
  installSource(): Promise<{ source: string }>;
  openStorePage(): Promise<void>;
  openInBrowser(page: { url: string }): Promise<void>;
}

export const SmsOtpPlugin = registerPlugin<SmsOtpModule>("SmsOtpPlugin");
export const SystemBarColor = registerPlugin<SystemBarColorModule>("SystemBarColor");
export const DorvikStore = registerPlugin<DorvikStoreModule>("DorvikStore");

export async function loadSpeechRecognitionWeb() {
  const { SpeechRecognitionWeb } = await import("@capacitor-community/speech-recognition/dist/esm/web");
  return SpeechRecognitionWeb;
}

export const SpeechRecognition = registerPlugin<SpeechRecognitionPlugin>("SpeechRecognition", {
  web: async () => new (await loadSpeechRecognitionWeb())(),
});
