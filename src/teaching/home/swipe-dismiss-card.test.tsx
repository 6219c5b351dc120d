import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { SwipeDismissCard } from "./swipe-dismiss-card";

const [onDismiss, onOpen] = [vi.fn(), vi.fn()];
const inside = () => page.getByRole("button", { name: "گزارش" });
const undo = () => page.getByRole("button", { name: "برگرداندن" });

beforeEach(() => {
  onDismiss.mockReset();
  onOpen.mockReset();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
});

function show() {
  return render(
    <SwipeDismissCard onDismiss={onDismiss} defaultDismissed={false}>
      <button type="button" onClick={onOpen}>
        گزارش
      </button>
    </SwipeDismissCard>,
  );
}

/** Draws a finger over the card, in steps. */
function draw(x: number, y = 0) {
  const card = inside().element();
  const touch = (type: string, part: number) =>
    card.dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        pointerId: 7,
        clientX: 200 + x * part,
        clientY: 200 + y * part,
      }),
    );
  touch("pointerdown", 0);
  for (const part of [0.2, 0.6, 1]) touch("pointermove", part);
  return { card, touch };
}

/** And lets go. The browser sends a click after it. */
function swipe(x: number, y = 0) {
  const { card, touch } = draw(x, y);
  touch("pointerup", 1);
  card.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true }));
}

test("in a browser its button puts the card away for good", async () => {
  show();
  swipe(200);
  expect(onOpen).toHaveBeenCalledOnce();
  await page.getByRole("button", { name: "بستن" }).click();
  vi.advanceTimersByTime(220);
  await expect.element(inside()).not.toBeInTheDocument();
  expect(onDismiss).toHaveBeenCalledOnce();
});

test.each([
  ["too short", 95, 0],
  ["a scroll", 100, 120],
])("on the phone a swipe that is %s leaves the card and opens nothing", async (_, x, y) => {
  installPhone();
  show();
  swipe(x, y);
  await expect.element(inside()).toHaveStyle({ opacity: "1" });
  await expect.element(undo()).not.toBeInTheDocument();
});

test("on the phone a finger that begins aslant and then scrolls leaves the card", () => {
  installPhone();
  show();
  const { card } = draw(20, 10);
  card.dispatchEvent(new PointerEvent("pointercancel", { bubbles: true, pointerId: 7 }));
  vi.advanceTimersByTime(5000);
  expect(onDismiss).not.toHaveBeenCalled();
});

test("on the phone a swiped card can be fetched back for five seconds", async () => {
  installPhone();
  show();
  swipe(-96);
  expect(onOpen).not.toHaveBeenCalled();
  vi.advanceTimersByTime(4999);
  await undo().click();
  vi.advanceTimersByTime(5000);
  expect(onDismiss).not.toHaveBeenCalled();
  await expect.element(undo()).not.toBeInTheDocument();

  swipe(96);
  vi.advanceTimersByTime(5000);
  await expect.element(inside()).not.toBeInTheDocument();
  expect(onDismiss).toHaveBeenCalledOnce();
});

test("a card put away while she leaves the page stays away", () => {
  installPhone();
  const { rerender } = show();
  swipe(120);
  rerender(null);
  vi.advanceTimersByTime(5000);
  expect(onDismiss).toHaveBeenCalledOnce();
});
