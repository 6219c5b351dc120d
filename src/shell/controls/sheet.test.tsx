import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "@/testing/render";
import { Dialog, DialogContent, DialogDescription, DialogTitle } from "./dialog";
import { Sheet, SheetContent, SheetTitle } from "./sheet";

const panel = (name: string) => page.getByRole("dialog", { name, exact: true });

function TwoSheets() {
  const [first, setFirst] = useState(true);
  const [second, setSecond] = useState(false);
  return (
    <Sheet open={first} onOpenChange={setFirst}>
      <SheetContent side="bottom" className="h-[60vh]">
        <SheetTitle>اول</SheetTitle>
        <button type="button" onClick={() => setSecond(true)}>
          دومی
        </button>
        <Sheet open={second} onOpenChange={setSecond}>
          <SheetContent side="bottom" className="h-[30vh]">
            <SheetTitle>دوم</SheetTitle>
          </SheetContent>
        </Sheet>
      </SheetContent>
    </Sheet>
  );
}

test("a press outside closes the upper of two sheets, also when it lands on the lower one", async () => {
  render(<TwoSheets />);
  const pressAt = (y: number) =>
    userEvent.click(document.elementFromPoint(200, y) as Element, { position: { x: 200, y } });
  await page.getByRole("button", { name: "دومی" }).click();
  await expect.element(panel("دوم")).toBeVisible();
  await pressAt(450);
  await expect.element(panel("دوم")).not.toBeInTheDocument();
  await expect.element(panel("اول")).toBeVisible();
  await pressAt(100);
  await expect.element(panel("اول")).not.toBeInTheDocument();
});

function Screen({ kind }: { kind: "sheet" | "dialog" }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        باز کردن
      </button>
      {kind === "sheet" ? (
        <Sheet open={open} onOpenChange={setOpen}>
          <SheetContent side="bottom">
            <SheetTitle>برگه</SheetTitle>
            <input aria-label="نام" />
          </SheetContent>
        </Sheet>
      ) : (
        <Dialog open={open} onOpenChange={setOpen}>
          <DialogContent>
            <DialogTitle>حذف</DialogTitle>
            <DialogDescription>این عملیات قابل بازگشت نیست.</DialogDescription>
            <button type="button">بله</button>
          </DialogContent>
        </Dialog>
      )}
    </>
  );
}

test("a sheet opened by finger leaves the focus where it is, and the Tab key still finds the way in", async () => {
  render(<Screen kind="sheet" />);
  const opener = page.getByRole("button", { name: "باز کردن", includeHidden: true });
  await opener.click();
  await expect.element(panel("برگه")).toBeVisible();
  await expect.element(opener).toHaveFocus();
  await userEvent.keyboard("{Tab}");
  await expect.element(page.getByRole("button", { name: "بستن" })).toHaveFocus();
  await userEvent.keyboard("{Tab}{Tab}");
  await expect.element(page.getByRole("button", { name: "بستن" })).toHaveFocus();
});

test("a dialog takes the focus, starts on the harmless button and gives the focus back", async () => {
  render(<Screen kind="dialog" />);
  const opener = page.getByRole("button", { name: "باز کردن" });
  await opener.click();
  await expect.element(panel("حذف")).toHaveAccessibleDescription("این عملیات قابل بازگشت نیست.");
  await expect.element(page.getByRole("button", { name: "بستن" })).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  await expect.element(opener).toHaveFocus();
});

test("a wide page with a scroll bar does not move sideways when it is locked", async () => {
  await page.viewport(1000, 600);
  const { container } = render(
    <div style={{ height: 2000 }}>
      <Screen kind="dialog" />
    </div>,
  );
  const widthBefore = container.getBoundingClientRect().width;
  await page.getByRole("button", { name: "باز کردن" }).click();
  await expect.element(panel("حذف")).toBeVisible();
  expect(document.body).toHaveAttribute("data-scroll-locked");
  expect(container.getBoundingClientRect().width).toBe(widthBefore);
  await page.viewport(390, 844);
});
