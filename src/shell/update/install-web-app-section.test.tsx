import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { holdInstallPrompt } from "@/platform/install-prompt";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { InstallWebAppSection } from "./install-web-app-section";

const install = page.getByRole("button", { name: "نصب روی صفحه‌ی خانه" });
const hint = page.getByText("«افزودن به صفحه‌ی اصلی»");

/** The browser's prompt, which stays open until `answer` is called. */
function offerPrompt() {
  let answer = (_outcome: string) => {};
  const choice = new Promise<{ outcome: string }>((resolve) => {
    answer = (outcome) => resolve({ outcome });
  });
  const prompt = vi.fn(() => choice);
  window.dispatchEvent(Object.assign(new Event("beforeinstallprompt", { cancelable: true }), { prompt }));
  return { prompt, answer };
}

test("installs through the prompt that the browser offered before the page was opened", async () => {
  holdInstallPrompt();
  const early = offerPrompt();
  render(<InstallWebAppSection />);
  await install.click();
  await expect.element(install).toHaveAttribute("aria-busy", "true");
  early.answer("dismissed");
  await expect.element(hint).toBeVisible();
  expect(early.prompt).toHaveBeenCalledOnce();

  const later = offerPrompt();
  await install.click();
  later.answer("accepted");
  await expect.element(hint).toBeVisible();
  window.dispatchEvent(new Event("appinstalled"));
  await expect.element(page.getByText("اپ روی دستگاهت نصب است.")).toBeVisible();
});

test("shows nothing on a phone, where the application is installed already", () => {
  installPhone();
  expect(render(<InstallWebAppSection />).container).toBeEmptyDOMElement();
});
