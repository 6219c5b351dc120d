import { useState } from "react";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { render } from "@/testing/render";
import { SyncConsentCheckbox } from "./sync-consent-checkbox";

function Form() {
  const [checked, setChecked] = useState(false);
  return <SyncConsentCheckbox checked={checked} onChange={setChecked} />;
}

test("the sentence ticks the box, the legal texts in it don't", async () => {
  render(<Form />);
  const box = page.getByRole("checkbox", { includeHidden: true });
  await page.getByText("را خواندم و می‌پذیرم").click();
  await expect.element(box).toBeChecked();
  await page.getByRole("button", { name: "شرایط استفاده" }).click();
  await expect.element(box).toBeChecked();
});
