import { beforeEach, expect, test, vi } from "vitest";
import { render } from "@/testing/render";
import { useLongPress } from "./use-long-press";

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  return () => vi.useRealTimers();
});

function Target({ onHold, onClick }: { onHold: () => void; onClick: () => void }) {
  const { handlers } = useLongPress(onHold);
  return (
    <button type="button" onClick={onClick} {...handlers}>
      زهرا
    </button>
  );
}

function show() {
  const onHold = vi.fn();
  const onClick = vi.fn();
  const { container } = render(<Target onHold={onHold} onClick={onClick} />);
  const button = container.querySelector("button");
  const send = (type: string, pointerType = "touch") =>
    button?.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 7, pointerType, isPrimary: true }),
    );
  return { onHold, onClick, send };
}

test("a resting finger acts after half a second, and the click that ends it does nothing", () => {
  const { onHold, onClick, send } = show();
  send("pointerdown");
  vi.advanceTimersByTime(499);
  expect(onHold).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(onHold).toHaveBeenCalledOnce();
  send("pointerup");
  send("click");
  expect(onClick).not.toHaveBeenCalled();

  send("pointerdown");
  send("pointerup");
  send("click");
  expect(onClick).toHaveBeenCalledOnce();
});

test("the next press counts also where no click ended the long one", () => {
  const { onClick, send } = show();
  send("pointerdown");
  vi.advanceTimersByTime(500);
  send("pointerup");
  send("pointerdown");
  send("pointerup");
  send("click");
  expect(onClick).toHaveBeenCalledOnce();
});

test.each(["pointerup", "pointercancel", "pointerout"])("%s ends the wait", (end) => {
  const { onHold, send } = show();
  send("pointerdown");
  send(end);
  vi.advanceTimersByTime(5000);
  expect(onHold).not.toHaveBeenCalled();
});

test("a mouse never holds", () => {
  const { onHold, send } = show();
  send("pointerdown", "mouse");
  vi.advanceTimersByTime(5000);
  expect(onHold).not.toHaveBeenCalled();
});
