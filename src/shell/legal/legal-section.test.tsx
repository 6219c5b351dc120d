import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "@/testing/render";
import { LegalReader } from "./legal-reader";
import { LegalSection } from "./legal-section";

const reader = (name: string) => page.getByRole("dialog", { name });

test("both texts open from the settings, each from its top", async () => {
  render(<LegalSection />);
  await page.getByRole("button", { name: "حریم خصوصی" }).click();
  await reader("حریم خصوصی").getByRole("heading", { name: "تماس با ما" }).element().scrollIntoView();
  await expect.element(reader("حریم خصوصی").getByText("از راه‌های تماسی که در سایت")).toBeInViewport();
  await page.getByRole("button", { name: "بستن" }).click();
  await page.getByRole("button", { name: "شرایط استفاده" }).click();
  await expect.element(reader("شرایط استفاده").getByText("آخرین به‌روزرسانی")).toBeInViewport();
  await expect.element(page.getByText(location.origin)).toBeInTheDocument();
});

test("items stand in from the edge, and cautions are darker than the rest", async () => {
  const paragraphs = ["عادی", "• مورد با ⚠️", "⚠️ هشدار"];
  const document = {
    title: "متن",
    version: "۱",
    updatedAt: "۱۴۰۵/۰۷/۰۱",
    sections: [{ title: "بخش", paragraphs }],
  };
  render(<LegalReader document={document} onClose={() => {}} />);
  const [plain, item, caution] = paragraphs.map((text) =>
    getComputedStyle(page.getByText(text, { exact: true }).element()),
  );
  expect([plain, item, caution].map((style) => style?.paddingRight)).toEqual(["0px", "16px", "0px"]);
  expect(item?.color).toBe(plain?.color);
  expect(caution?.color).not.toBe(plain?.color);
});
