import type { ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { onTestFinished } from "vitest";

/**
 * Draws into the page as the application does, from right to left, until the test ends. Find and press things
 * with `page` and `userEvent` of "vitest/browser": they wait for what comes later.
 */
export function render(node: ReactNode) {
  document.documentElement.dir = "rtl";
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  const rerender = (next: ReactNode) => flushSync(() => root.render(next));
  rerender(node);
  onTestFinished(() => {
    flushSync(() => root.unmount());
    container.remove();
  });
  return { container, rerender };
}
