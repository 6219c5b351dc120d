import { afterEach, expect, test, vi } from "vitest";
import { installPhone } from "@/testing/fake-phone";
import { shareFileInBrowser, shareText } from "./share";

const worksheet = new File(["%PDF"], "karbarg.pdf", { type: "application/pdf" });

afterEach(() => {
  for (const name of ["share", "canShare"]) Reflect.deleteProperty(navigator, name);
});

function offer(share: (data: ShareData) => Promise<void>, canShare = true) {
  Object.defineProperty(navigator, "share", { configurable: true, value: share });
  Object.defineProperty(navigator, "canShare", { configurable: true, value: () => canShare });
}

test.each([
  ["taken", undefined, "shared"],
  ["closed without a choice", new DOMException("Share canceled", "AbortError"), "cancelled"],
  ["refused", new DOMException("Not now", "NotAllowedError"), "unavailable"],
])("a browser's sheet that is %s", async (_, error, outcome) => {
  const share = vi.fn(async () => {
    if (error) throw error;
  });
  offer(share);
  const sharing = shareText("تکلیف فردا");
  expect(share, "opened in the moment of the tap").toHaveBeenCalledWith({ text: "تکلیف فردا" });
  expect(await sharing).toBe(outcome);
  expect(await shareFileInBrowser(worksheet, "کاربرگ")).toBe(outcome);
});

test("without a sheet, or with one that takes no files, the caller goes another way", async () => {
  offer(async () => {}, false);
  expect(await shareFileInBrowser(worksheet, "کاربرگ")).toBe("unavailable");
  Reflect.deleteProperty(navigator, "share");
  Object.defineProperty(navigator, "share", { configurable: true, value: undefined });
  expect(await shareText("تکلیف")).toBe("unavailable");
});

test("the phone's own sheet takes the text", async () => {
  const phone = installPhone();
  expect(await shareText("تکلیف فردا")).toBe("shared");
  expect(phone.plugins.Share.share).toHaveBeenCalledWith({ text: "تکلیف فردا" });
  phone.plugins.Share.share.mockRejectedValue(new Error("Share canceled"));
  expect(await shareText("تکلیف فردا")).toBe("cancelled");
});
