import { inShell } from "./native";
import type { DorvikStoreModule, SmsOtpModule, SystemBarColorModule } from "./plugins";

// The phone shell's own modules. In a browser every call fails.

const load = () => inShell(() => import("./plugins"));

export const SmsOtpPlugin: SmsOtpModule = {
  startSmsCodeHint: async () => (await load()).SmsOtpPlugin.startSmsCodeHint(),
  stopSmsCodeHint: async () => (await load()).SmsOtpPlugin.stopSmsCodeHint(),
  readClipboard: async () => (await load()).SmsOtpPlugin.readClipboard(),
  addListener: async (event, listener) => (await load()).SmsOtpPlugin.addListener(event, listener),
};

export const SystemBarColor: SystemBarColorModule = {
  set: async (look) => (await load()).SystemBarColor.set(look),
  getFontScale: async () => (await load()).SystemBarColor.getFontScale(),
};

export const DorvikStore: DorvikStoreModule = {
  installSource: async () => (await load()).DorvikStore.installSource(),
  openStorePage: async () => (await load()).DorvikStore.openStorePage(),
  openInBrowser: async (page) => (await load()).DorvikStore.openInBrowser(page),
};
