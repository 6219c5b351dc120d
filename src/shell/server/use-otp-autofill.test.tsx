import { useState } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { useOtpAutofill } from "./use-otp-autofill";

const submit = vi.fn();

function CodeStep({ enabled = true, busy = false }: { enabled?: boolean; busy?: boolean }) {
  const [code, setCode] = useState("");
  const autofill = useOtpAutofill({ enabled, busy, currentCode: code, onCode: setCode, onVerify: submit });
  return (
    <>
      <input aria-label="کد" value={code} onChange={(event) => setCode(event.target.value)} />
      {autofill.manualFillAvailable && (
        <button type="button" onClick={() => void autofill.fillFromClipboard()}>
          پر کردن
        </button>
      )}
    </>
  );
}

const field = () => page.getByLabelText("کد");

test.each([
  ["کد ورود: ۱۲۳۴۵ دورویک", "12345"],
  ["Your CODE is 123456.", "123456"],
  ["code 123456789 or code 54321", "54321"],
  ["ساعت 12345", ""],
  ["123456789", ""],
  ["12", ""],
])("the SMS %j gives the code %j, to be sent by the teacher", async (text, code) => {
  submit.mockReset();
  const phone = installPhone();
  render(<CodeStep />);
  await phone.tell("smsOtp", { text });
  await expect.element(page.getByRole("button")).toBeVisible();
  await expect.element(field()).toHaveValue(code);
  expect(submit).not.toHaveBeenCalled();
});

test("a copied number is sent once, however often the teacher comes back, unless she asks for it", async () => {
  submit.mockReset();
  const phone = installPhone();
  const { readClipboard, stopSmsCodeHint, startSmsCodeHint } = phone.plugins.SmsOtpPlugin;
  readClipboard.mockResolvedValue({ text: "1405" });
  const { rerender } = render(<CodeStep />);
  await expect.element(field()).toHaveValue("1405");
  await field().fill("");

  readClipboard.mockClear();
  await phone.tell("appStateChange", { isActive: true });
  await until(() => expect(readClipboard).toHaveBeenCalled());
  expect(startSmsCodeHint).toHaveBeenCalledTimes(2);
  readClipboard.mockResolvedValue({ text: " ۵۴۳۲۱ " });
  await phone.tell("appStateChange", { isActive: true });
  await expect.element(field()).toHaveValue("54321");
  expect(submit.mock.calls).toEqual([["1405"], ["54321"]]);

  await field().fill("");
  await phone.tell("smsOtp", { text: "سلام" });
  await page.getByRole("button", { name: "پر کردن" }).click();
  await expect.element(field()).toHaveValue("54321");
  expect(submit).toHaveBeenCalledTimes(3);

  rerender(<CodeStep enabled={false} />);
  await until(() => expect(stopSmsCodeHint).toHaveBeenCalled());
  await until(() => expect(phone.isHeard("smsOtp")).toBe(false));
});

test("in a browser the clipboard is read when the teacher comes back, never while a code is checked", async () => {
  submit.mockReset();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const read = vi.spyOn(navigator.clipboard, "readText").mockResolvedValue("22222");
  onTestFinished(() => {
    vi.useRealTimers();
    read.mockRestore();
  });
  const { rerender } = render(<CodeStep busy />);
  window.dispatchEvent(new Event("focus"));
  await vi.advanceTimersByTimeAsync(1000);
  expect(read).not.toHaveBeenCalled();
  rerender(<CodeStep />);
  window.dispatchEvent(new Event("focus"));
  await vi.advanceTimersByTimeAsync(1000);
  await until(() => expect(submit.mock.calls).toEqual([["22222"]]));
});
