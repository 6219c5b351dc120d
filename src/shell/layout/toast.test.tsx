import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { SaveBar } from "@/shell/controls/save-bar";
import { Sheet, SheetContent, SheetTitle } from "@/shell/controls/sheet";
import { render } from "@/testing/render";
import { Toast, ToastFrame } from "./toast";

test("a toast makes way for the actions of a sheet, until the last one closes", async () => {
  const view = (first: boolean, second: boolean) => (
    <ToastFrame>
      <Toast>ثبت شد</Toast>
      <Sheet open={first}>
        <SheetContent side="bottom">
          <SheetTitle>اول</SheetTitle>
        </SheetContent>
      </Sheet>
      <ResponsiveSheet open={second} onClose={() => {}} title="دوم">
        متن
      </ResponsiveSheet>
    </ToastFrame>
  );
  const { rerender } = render(view(false, false));
  const isOnTop = () => page.getByText("ثبت شد").element().getBoundingClientRect().top < innerHeight / 2;
  await expect.poll(isOnTop).toBe(false);
  rerender(view(true, true));
  await expect.poll(isOnTop).toBe(true);
  rerender(view(true, false));
  expect(isOnTop()).toBe(true);
  rerender(view(false, false));
  expect(isOnTop()).toBe(false);
});

test("a toast leaves the page's save button free", async () => {
  render(
    <ToastFrame>
      <div style={{ height: 2000 }} />
      <SaveBar>
        <Button size="lg">ثبت</Button>
      </SaveBar>
      <Toast>اینترنت قطع شد</Toast>
    </ToastFrame>,
  );
  const edge = (text: string) => page.getByText(text).element().getBoundingClientRect();
  await expect.poll(() => edge("ثبت").top).toBeGreaterThan(innerHeight / 2);
  await expect.poll(() => edge("اینترنت قطع شد").bottom).toBeLessThan(edge("ثبت").top);
});
