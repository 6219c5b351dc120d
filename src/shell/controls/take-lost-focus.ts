/** For what takes the place of the pressed button, as `<button ref={takeLostFocus}>`: the next Tab would else begin at the top of the page. */
export function takeLostFocus(element: HTMLElement | null): void {
  if (document.activeElement === document.body) element?.focus({ preventScroll: true });
}
