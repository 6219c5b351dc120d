import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "@/testing/render";
import { Button } from "./button";
import { Checkbox } from "./checkbox";
import { Input } from "./input";
import { RadioChipGroup } from "./radio-chip-group";
import { SelectNative } from "./select-native";
import { Sheet, SheetContent, SheetTitle } from "./sheet";

test("a chip matches its value as text and hands back the number", async () => {
  const onChange = vi.fn();
  const options = [10, 11, 12].map((value) => ({ value, label: `پایه ${value}` }));
  render(
    <RadioChipGroup
      label="پایه"
      value="11"
      onChange={onChange}
      options={options}
      error="پایه را انتخاب کن"
    />,
  );
  const chip = (value: number) => page.getByRole("radio", { name: `پایه ${value}` });
  await expect.element(chip(11)).toBeChecked();
  await expect.element(chip(12)).not.toBeChecked();
  await expect
    .element(page.getByRole("radiogroup", { name: "پایه" }))
    .toHaveAccessibleDescription("پایه را انتخاب کن");
  await chip(12).click();
  expect(onChange).toHaveBeenCalledExactlyOnceWith(12);
});

function GradeSheet() {
  const [grade, setGrade] = useState(1);
  const options = [1, 2, 3].map((value) => ({ value, label: `پایه ${value}` }));
  return (
    <Sheet open>
      <SheetContent side="bottom">
        <SheetTitle>پایه</SheetTitle>
        <RadioChipGroup value={grade} onChange={setGrade} options={options} />
      </SheetContent>
    </Sheet>
  );
}

test("chips are one stop of the Tab key, at the chosen one, and the arrow keys choose", async () => {
  render(<GradeSheet />);
  const close = page.getByRole("button", { name: "بستن" });
  const chip = (value: number) => page.getByRole("radio", { name: `پایه ${value}` });
  await expect.element(close).toBeVisible();
  await userEvent.keyboard("{Tab}{Tab}");
  await expect.element(chip(1)).toHaveFocus();
  await userEvent.keyboard("{ArrowDown}");
  await expect.element(chip(2)).toBeChecked();
  await userEvent.keyboard("{Tab}");
  await expect.element(close).toHaveFocus();
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.element(chip(2)).toHaveFocus();
});

function Agreement() {
  const [isChecked, setChecked] = useState(false);
  return (
    <Checkbox
      aria-label="موافقم"
      checked={isChecked}
      onChange={(event) => setChecked(event.target.checked)}
    />
  );
}

test("a checkbox takes a thumb that misses its drawing, and the space key", async () => {
  const { container } = render(
    <div style={{ padding: 30 }}>
      <Agreement />
    </div>,
  );
  const box = page.getByRole("checkbox", { name: "موافقم" });
  const { left, top } = (container.querySelector("span") as HTMLElement).getBoundingClientRect();
  const missed = document.elementFromPoint(left - 9, top - 9);
  expect(missed).toBe(box.element());
  await box.click();
  await expect.element(box).toBeChecked();
  await userEvent.keyboard(" ");
  await expect.element(box).not.toBeChecked();
});

test("a select is named by its label and described by its error", async () => {
  render(
    <SelectNative label="سال تحصیلی" error="سال را انتخاب کن">
      <option>۱۴۰۵-۱۴۰۶</option>
    </SelectNative>,
  );
  const select = page.getByRole("combobox", { name: "سال تحصیلی" });
  await expect.element(select).toBeInvalid();
  await expect.element(select).toHaveAccessibleDescription("سال را انتخاب کن");
});

test("a caller's classes win over the control's own", () => {
  const { container } = render(<Input className="h-10 text-center" />);
  expect(getComputedStyle(container.querySelector("input") as HTMLElement)).toMatchObject({
    height: "40px",
    textAlign: "center",
  });
});

test("a busy button keeps its focus and width and takes no second press, not even by Enter", async () => {
  const onClick = vi.fn();
  const onSubmit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  const form = (busy: boolean) => (
    <form onSubmit={onSubmit}>
      <Button type="submit" busy={busy} disabled={busy} onClick={onClick}>
        ذخیره
      </Button>
    </form>
  );
  const { rerender } = render(form(false));
  const button = page.getByRole("button", { name: "ذخیره" });
  await button.click();
  const { offsetWidth } = button.element() as HTMLElement;
  rerender(form(true));
  expect(button.element()).toHaveProperty("offsetWidth", offsetWidth);
  await expect.element(button).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  expect(onClick).toHaveBeenCalledOnce();
  expect(onSubmit).toHaveBeenCalledOnce();
});

test("a button can lend its look and its press to a link", async () => {
  const onClick = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  render(
    <Button asChild variant="quiet" onClick={onClick}>
      <a href="/reports">گزارش کامل</a>
    </Button>,
  );
  const link = page.getByRole("link", { name: "گزارش کامل" });
  await link.click();
  expect(onClick).toHaveBeenCalledOnce();
  expect(link.element().getBoundingClientRect().height).toBe(48);
  expect(page.getByRole("button").elements()).toEqual([]);
});
