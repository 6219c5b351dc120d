import { expect, test } from "vitest";
import { replaceProperty } from "@/testing/fake-browser";
import { installPhone } from "@/testing/fake-phone";
import { copyToClipboard, readClipboard } from "./clipboard";

test("reads through the phone in its shell, else through the browser", async () => {
  replaceProperty(navigator, "clipboard", () => ({ readText: async () => "from the browser" }));
  expect(await readClipboard()).toBe("from the browser");
  installPhone().plugins.SmsOtpPlugin.readClipboard.mockResolvedValue({ text: "from the phone" });
  expect(await readClipboard()).toBe("from the phone");
});

test("a refused or missing clipboard is no failure", async () => {
  replaceProperty(navigator, "clipboard", () => undefined);
  expect([await readClipboard(), await copyToClipboard("متن")]).toEqual([null, false]);
});
