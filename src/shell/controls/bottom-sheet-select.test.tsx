import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { useAndroidBack } from "./back-button";
import { BottomSheetSelect } from "./bottom-sheet-select";

const STUDENTS = Array.from({ length: 40 }, (_, index) => ({ value: index, label: `شاگرد ${index}` }));

function Picker({ start, onChange }: { start: number | null; onChange?: (value: number) => void }) {
  const [value, setValue] = useState(start);
  useAndroidBack();
  return (
    <BottomSheetSelect
      title="شاگرد"
      options={STUDENTS}
      value={value}
      onChange={(next) => {
        setValue(next);
        onChange?.(next);
      }}
    />
  );
}

const trigger = () => page.getByRole("button", { name: /^شاگرد:/ });
const option = (index: number) => page.getByRole("button", { name: `شاگرد ${index}`, exact: true });

test("a long list opens at the chosen option, and a tap on another chooses it", async () => {
  const onChange = vi.fn();
  render(<Picker start={37} onChange={onChange} />);
  await trigger().click();
  await expect.element(option(37)).toBeInViewport();
  expect(document.querySelectorAll("[aria-current]")).toHaveLength(1);
  await option(36).click();
  expect(onChange).toHaveBeenCalledExactlyOnceWith(36);
  await expect.element(trigger()).toHaveTextContent("شاگرد 36");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});

test("by keyboard it starts at the chosen option and gives the focus back", async () => {
  render(<Picker start={5} />);
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(option(5)).toHaveFocus();
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{ArrowUp}{Enter}");
  await expect.element(trigger()).toHaveTextContent("شاگرد 6");
  await expect.element(trigger()).toHaveFocus();
});

test("Escape, a press outside and the phone's back button close it without a choice", async () => {
  const phone = installPhone();
  const onChange = vi.fn();
  render(<Picker start={null} onChange={onChange} />);
  const ways = [
    () => userEvent.keyboard("{Escape}"),
    () => userEvent.click(document.querySelector(".scrim") as Element, { position: { x: 20, y: 20 } }),
    () => phone.tell("backButton", { canGoBack: true }),
  ];
  for (const close of ways) {
    await trigger().click();
    await expect.element(page.getByRole("dialog")).toBeVisible();
    await close();
    await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  }
  expect(onChange).not.toHaveBeenCalled();
});

test("the none choice is marked in the list while the trigger shows the placeholder", async () => {
  render(
    <BottomSheetSelect<string>
      options={[{ value: "math", label: "ریاضی" }]}
      value=""
      noneOption={{ label: "هیچ‌کدام" }}
      placeholder="زنگ ۱"
      onChange={() => {}}
    />,
  );
  await page.getByRole("button", { name: "زنگ ۱" }).click();
  await expect.element(page.getByRole("button", { name: "هیچ‌کدام" })).toHaveAttribute("aria-current", "true");
});
