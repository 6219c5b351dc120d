import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { replaceProperty } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { Dialog, DialogContent, DialogTitle } from "./dialog";
import { ResponsiveSheet } from "./responsive-sheet";
import { Sheet, SheetContent, SheetTitle } from "./sheet";

const panel = (name: string) => page.getByRole("dialog", { name, exact: true });
const pressScrim = () =>
  userEvent.click(document.elementFromPoint(20, 20) as Element, { position: { x: 20, y: 20 } });

test("two nested sheets removed together give the page back", () => {
  const sheets = (open: boolean) => (
    <>
      <ResponsiveSheet open={open} onClose={() => {}} title="اول">
        <ResponsiveSheet open={open} onClose={() => {}} title="دوم">
          متن
        </ResponsiveSheet>
      </ResponsiveSheet>
    </>
  );
  document.body.style.overflow = "clip";
  const { rerender } = render(sheets(true));
  expect(document.body.style).toMatchObject({ overflow: "hidden", touchAction: "none" });
  rerender(null);
  expect(document.body.style).toMatchObject({ overflow: "clip", touchAction: "" });
  document.body.style.overflow = "";
});

test("a long title leaves the close button its size", async () => {
  render(
    <ResponsiveSheet
      open
      onClose={() => {}}
      title="پیام به والدین — سیدمحمدامیرحسین حسینی‌طباطبایی‌نژاد اصفهانی"
    >
      متن
    </ResponsiveSheet>,
  );
  const close = page.getByRole("button", { name: "بستن" });
  await expect.element(close).toBeVisible();
  const { offsetWidth, offsetHeight } = close.element() as HTMLElement;
  expect([offsetWidth, offsetHeight]).toEqual([44, 44]);
});

test("a sheet leaves 260 ms after closing, unless it opens again before", async () => {
  const sheet = (open: boolean) => (
    <ResponsiveSheet open={open} onClose={() => {}} title="برگه">
      متن
    </ResponsiveSheet>
  );
  const isPresent = () => document.querySelector("[data-portal-sheet-body]") !== null;
  const wait = (time: number) => new Promise((done) => setTimeout(done, time));
  const { rerender } = render(sheet(true));
  rerender(sheet(false));
  await wait(150);
  rerender(sheet(true));
  await wait(200);
  expect(isPresent()).toBe(true);
  rerender(sheet(false));
  expect(isPresent()).toBe(true);
  await expect.poll(() => isPresent()).toBe(false);
});

test("what its caller takes away while it closes stays in sight", () => {
  const sheet = (name?: string) => (
    <ResponsiveSheet open={name !== undefined} onClose={() => {}} title={name ?? ""}>
      {name && <p>علت غیبت {name}</p>}
    </ResponsiveSheet>
  );
  const { rerender } = render(sheet("ستایش"));
  rerender(sheet());
  expect(document.querySelector("[data-portal-sheet-body]")?.textContent).toContain("علت غیبت ستایش");
});

function Layered({ onRowPress }: { onRowPress: () => void }) {
  const [open, setOpen] = useState<string[]>([]);
  const layer = (name: string) => ({
    open: open.includes(name),
    onOpenChange: (next: boolean) =>
      setOpen((all) => (next ? [...all, name] : all.filter((other) => other !== name))),
  });
  const opener = (name: string) => (
    <button type="button" onClick={() => layer(name).onOpenChange(true)}>
      باز کردن {name}
    </button>
  );
  const reason = layer("علت");
  return (
    // biome-ignore lint/a11y: stands for a list row that opens a sheet and must not hear the presses in it.
    <div onClick={onRowPress}>
      <Sheet {...layer("رفتار")}>
        <SheetContent side="bottom">
          <SheetTitle>رفتار</SheetTitle>
          <input aria-label="یادداشت" />
          {opener("علت")}
          <ResponsiveSheet open={reason.open} onClose={() => reason.onOpenChange(false)} title="علت">
            <input aria-label="توضیح" />
            <div data-testid="scroller" style={{ height: 100, overflow: "auto" }}>
              <div style={{ height: 400 }} />
            </div>
            {opener("حذف")}
            <Dialog {...layer("حذف")}>
              <DialogContent aria-describedby={undefined}>
                <DialogTitle>حذف</DialogTitle>
              </DialogContent>
            </Dialog>
          </ResponsiveSheet>
        </SheetContent>
      </Sheet>
      {opener("رفتار")}
    </div>
  );
}

test("over a modal sheet it takes presses, focus and the wheel, and each layer closes alone", async () => {
  const onRowPress = vi.fn();
  render(<Layered onRowPress={onRowPress} />);
  await page.getByRole("button", { name: "باز کردن رفتار" }).click();
  await page.getByRole("textbox", { name: "یادداشت" }).click();
  await page.getByRole("button", { name: "باز کردن علت" }).click();
  onRowPress.mockClear();

  const field = page.getByRole("textbox", { name: "توضیح" });
  await field.click();
  await userEvent.keyboard("مریض");
  await expect.element(field).toHaveValue("مریض");
  const scroller = page.getByTestId("scroller");
  await userEvent.wheel(scroller, { delta: { y: 100 } });
  await expect.poll(() => scroller.element().scrollTop).toBeGreaterThan(0);
  expect(onRowPress).not.toHaveBeenCalled();

  await page.getByRole("button", { name: "باز کردن حذف" }).click();
  await expect.element(panel("حذف")).toBeVisible();
  await pressScrim();
  await expect.element(panel("حذف")).not.toBeInTheDocument();
  await expect.element(panel("علت")).toBeVisible();
  await pressScrim();
  await expect.element(panel("علت")).not.toBeInTheDocument();
  await expect.element(panel("رفتار")).toBeVisible();
  await pressScrim();
  await expect.element(panel("رفتار")).not.toBeInTheDocument();
});

test("however many layers are open, the page has one shade", async () => {
  render(<Layered onRowPress={() => {}} />);
  const shaded = () =>
    [...document.querySelectorAll(".scrim")].map(
      (scrim) => getComputedStyle(scrim).backgroundColor !== "rgba(0, 0, 0, 0)",
    );
  await page.getByRole("button", { name: "باز کردن رفتار" }).click();
  await page.getByRole("button", { name: "باز کردن علت" }).click();
  await expect.poll(shaded).toEqual([false, true]);
  await page.getByRole("button", { name: "باز کردن حذف" }).click();
  await expect.poll(shaded).toEqual([false, false, true]);
  await userEvent.keyboard("{Escape}");
  await expect.poll(shaded).toEqual([false, true]);
});

test("Escape closes the top layer only", async () => {
  render(<Layered onRowPress={() => {}} />);
  for (const name of ["رفتار", "علت", "حذف"]) {
    await page.getByRole("button", { name: `باز کردن ${name}` }).click();
  }
  for (const name of ["حذف", "علت", "رفتار"]) {
    await expect.element(panel(name)).toBeVisible();
    await userEvent.keyboard("{Escape}");
    await expect.element(panel(name)).not.toBeInTheDocument();
  }
});

function ClassSwitcher() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        کلاس‌ها
      </button>
      <button type="button">بعدی</button>
      <ResponsiveSheet open={open} onClose={() => setOpen(false)} title="کلاس‌های من">
        <button type="button">چهارم الف</button>
      </ResponsiveSheet>
    </>
  );
}

test("the keyboard moves into the sheet, stays there and comes back", async () => {
  render(<ClassSwitcher />);
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(panel("کلاس‌های من")).toHaveFocus();
  const stops: (string | null | undefined)[] = [];
  for (let step = 0; step < 3; step++) {
    await userEvent.keyboard("{Tab}");
    stops.push(document.activeElement?.getAttribute("aria-label") ?? document.activeElement?.textContent);
  }
  expect(stops).toEqual(["بستن", "چهارم الف", "بستن"]);
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("button", { name: "کلاس‌ها" })).toHaveFocus();
});

test("a page isn't painted while the whole screen is covered, and is back with its focus as soon as the panel closes", async () => {
  const view = (open: boolean) => (
    <>
      <button type="button">پخش فیلم</button>
      <ResponsiveSheet open={open} onClose={() => {}} label="فیلم" variant="fullscreen">
        متن
      </ResponsiveSheet>
    </>
  );
  const { container, rerender } = render(view(false));
  container.id = "root";
  await userEvent.keyboard("{Tab}");
  rerender(view(true));
  await expect.poll(() => getComputedStyle(container).visibility).toBe("hidden");
  rerender(view(false));
  expect(getComputedStyle(container).visibility).toBe("visible");
  expect(document.activeElement?.textContent).toBe("پخش فیلم");
});

test("a sheet that only its own button closes also guards the sheet beneath", async () => {
  const onClose = vi.fn();
  const onOpenChange = vi.fn();
  const layers = (open: boolean) => (
    <Sheet open onOpenChange={onOpenChange}>
      <SheetContent>
        <SheetTitle>زیرین</SheetTitle>
        <ResponsiveSheet
          open={open}
          onClose={onClose}
          title=""
          closeOnBackdropClick={false}
          closeOnAndroidBack={false}
        >
          متن
        </ResponsiveSheet>
      </SheetContent>
    </Sheet>
  );
  const { rerender } = render(layers(false));
  rerender(layers(true));
  await pressScrim();
  await userEvent.keyboard("{Escape}");
  expect(onClose).not.toHaveBeenCalled();
  await page.getByRole("button", { name: "بستن" }).last().click();
  expect(onClose).toHaveBeenCalledOnce();
  expect(onOpenChange).not.toHaveBeenCalled();
});

test("the field with the focus stays above the on-screen keyboard", async () => {
  const view = Object.assign(new EventTarget(), { height: 844, offsetTop: 0, scale: 1 });
  replaceProperty(window, "visualViewport", () => view);
  render(
    <ResponsiveSheet open onClose={() => {}} title="یادداشت">
      <div style={{ height: 500 }} />
      <input aria-label="متن" />
    </ResponsiveSheet>,
  );
  const field = page.getByRole("textbox", { name: "متن" });
  await field.click();
  view.height = 420;
  view.dispatchEvent(new Event("resize"));
  await expect.poll(() => field.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(420);
  await expect.element(page.getByRole("heading", { name: "یادداشت" })).toBeInViewport();
  view.height = 844;
  view.dispatchEvent(new Event("resize"));
  await expect.poll(() => panel("یادداشت").element().getBoundingClientRect().bottom).toBe(844);
});

test.each([
  [639, "sheet", false],
  [640, "sheet", true],
  [1279, "fullscreen", false],
  [1280, "fullscreen", true],
] as const)("at %i px a %s is centred: %s", async (width, variant, isCentred) => {
  await page.viewport(width, 800);
  render(
    <ResponsiveSheet open onClose={() => {}} variant={variant}>
      متن
    </ResponsiveSheet>,
  );
  const bottom = () => document.querySelector("[data-portal-sheet-body]")?.getBoundingClientRect().bottom;
  await expect.poll(() => bottom() === 800).toBe(!isCentred);
  await page.viewport(390, 844);
});
