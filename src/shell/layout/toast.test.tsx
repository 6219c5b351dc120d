import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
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
