import { expect, test, vi } from "vitest";
import { installPhone } from "@/testing/fake-phone";
import {
  isPhoneShell,
  leaveApp,
  onAppActive,
  onBackButton,
  openInAppBrowser,
  openShareSheet,
  readAppInfo,
} from "./native";
import { DorvikStore, SmsOtpPlugin, SystemBarColor } from "./native-modules";
import { SpeechRecognition } from "./speech-recognition";

test("a browser is no phone shell: calls fail at once and nothing is heard", async () => {
  expect(isPhoneShell()).toBe(false);
  await expect(readAppInfo()).rejects.toThrow();
  await expect(SystemBarColor.getFontScale()).rejects.toThrow();
  await expect(SpeechRecognition.available()).rejects.toThrow();
  onAppActive(() => {})();
});

test("reaches the plugins and the shell's own modules with what they expect", async () => {
  const { plugins } = installPhone();
  expect(isPhoneShell()).toBe(true);
  expect(await readAppInfo()).toMatchObject({ build: "40", version: "1.7.10" });
  expect(await SpeechRecognition.available()).toEqual({ available: true });
  await leaveApp();
  expect(plugins.App.minimizeApp).toHaveBeenCalledOnce();
  await openInAppBrowser("https://example.com/");
  expect(plugins.Browser.open).toHaveBeenCalledWith({ url: "https://example.com/" });
  await SystemBarColor.set({ color: "#fafaf9", darkIcons: true });
  expect(plugins.SystemBarColor.set).toHaveBeenCalledWith({ color: "#fafaf9", darkIcons: true });
  await openShareSheet({ title: "لیست", files: ["file:///a.csv"], dialogTitle: "فرستادن خروجی" });
  expect(plugins.Share.share).toHaveBeenCalledWith({
    title: "لیست",
    files: ["file:///a.csv"],
    dialogTitle: "فرستادن خروجی",
  });
});

test("a refusal of the phone reaches the caller with its code", async () => {
  const { plugins } = installPhone();
  plugins.DorvikStore.openStorePage.mockRejectedValue(
    Object.assign(new Error("no store"), { code: "bazaar_not_installed" }),
  );
  await expect(DorvikStore.openStorePage()).rejects.toMatchObject({
    message: "no store",
    code: "bazaar_not_installed",
  });
});

test("tells of a return to the application, not of leaving it", async () => {
  const phone = installPhone();
  const returned = vi.fn();
  onAppActive(returned);
  await phone.tell("appStateChange", { isActive: false });
  expect(returned).not.toHaveBeenCalled();
  await phone.tell("appStateChange", { isActive: true });
  expect(returned).toHaveBeenCalledOnce();
});

test("a listener that is removed before the phone has answered leaves nothing behind", async () => {
  const phone = installPhone();
  const early = vi.fn();
  const late = vi.fn();
  onBackButton(early)();
  const stop = onBackButton(late);
  await phone.tell("backButton", { canGoBack: true });
  expect(early).not.toHaveBeenCalled();
  expect(late).toHaveBeenCalledWith({ canGoBack: true });
  stop();
  await expect.poll(() => phone.isHeard("backButton")).toBe(false);
});

test("passes on the text of a received SMS", async () => {
  const phone = installPhone();
  const texts: string[] = [];
  const listener = await SmsOtpPlugin.addListener("smsOtp", ({ text }) => texts.push(text));
  await phone.tell("smsOtp", { text: "کد: ۱۲۳۴۵" });
  expect(texts).toEqual(["کد: ۱۲۳۴۵"]);
  await listener.remove();
  expect(phone.isHeard("smsOtp")).toBe(false);
});
