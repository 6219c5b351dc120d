/** For what opens under the pressed button, as `<div ref={bringIntoView}>`: it may lie below the screen's end. */
export function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: "nearest", behavior: "smooth" });
}
