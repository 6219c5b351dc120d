import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { slotArbiter } from "@/shell/slots/slot-arbiter";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { breakBrowserStorage } from "@/testing/fake-browser";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { findFontScaleOffer } from "./font-scale-offer";
import { FontScaleOfferSheet } from "./font-scale-offer-sheet";

freshDatabase();

const ANSWERED_KEY = "dorvik-font-scale-offer-answered";

beforeEach(() => {
  localStorage.clear();
  slotArbiter.reportBlocking("accountChoice", "idle");
});

function phoneWithScale(scale: unknown) {
  installPhone().plugins.SystemBarColor.getFontScale.mockResolvedValue({ scale } as { scale: number });
}

test.each([
  [1.15, 1, 1.2],
  [1.15, 1.2, undefined],
  [1.05, 1, 1.1],
  [1.5, 1, 1.3],
  [1, 1, undefined],
  [0.85, 1, undefined],
  ["large", 1, undefined],
])("a phone at %s and an application at %s: %s", async (system, own, offered) => {
  phoneWithScale(system);
  await repositories.appSettings.create({ fontScale: own });
  expect(await findFontScaleOffer()).toBe(offered);
});

test("nothing is offered in a browser, or where the answer couldn't be kept", async () => {
  expect(await findFontScaleOffer()).toBeUndefined();
  phoneWithScale(1.3);
  breakBrowserStorage("blocked");
  await expect(findFontScaleOffer()).rejects.toThrow();
});

test("accepting enlarges the text for good and is asked only once", async () => {
  phoneWithScale(1.15);
  await repositories.appSettings.create({});
  render(<FontScaleOfferSheet />);
  await page.getByRole("button", { name: "بله، بزرگش کن" }).click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  expect(document.documentElement.style.getPropertyValue("--font-scale")).toBe("1.2");
  await expect.poll(async () => (await repositories.appSettings.getSettings())?.fontScale).toBe(1.2);
  expect(localStorage.getItem(ANSWERED_KEY)).toBe("1");
  expect(await findFontScaleOffer()).toBeUndefined();
});

test("closing it counts as an answer", async () => {
  phoneWithScale(1.3);
  render(<FontScaleOfferSheet />);
  await page.getByRole("button", { name: "بستن" }).click();
  await expect.poll(() => localStorage.getItem(ANSWERED_KEY)).toBe("1");
});
