import { topPanel } from "./panel-keys";

/** Whether the last thing she did was to press a button, and no sentence has answered yet. */
let isAwaited = false;

function hear(event: MouseEvent | KeyboardEvent) {
  const { type, target, isTrusted } = event;
  // A script's own click is none of hers: a button that asks for a file presses the field behind it.
  if (!isTrusted || !(target instanceof Element)) return;
  if ("key" in event) isAwaited = event.key === "Enter" && !target.matches("textarea");
  else isAwaited = type === "click" && target.closest("button") !== null;
}
for (const type of ["pointerdown", "keydown", "click"] as const) {
  addEventListener(type, hear, { capture: true });
}

/** What is still wrong at the next try doesn't appear anew. */
function showFirstFault({ target }: SubmitEvent) {
  if (!(target instanceof Element)) return;
  const frame = target.closest("[role=dialog]") ?? target;
  const sentence = frame.querySelector("[data-slot=field-error]");
  if (sentence) show(sentence);
}
addEventListener("submit", showFirstFault, { capture: true });

/**
 * For a sentence that refuses a press, as `<p ref={showRefusal}>`: above the screen's edge or under the button she wouldn't
 * see it, and nothing would seem to happen. Of several the first counts. One that comes by itself moves nothing.
 */
export function showRefusal(sentence: HTMLElement | null): void {
  if (!sentence || !isAwaited || !(topPanel() ?? document.body).contains(sentence)) return;
  isAwaited = false;
  show(sentence);
}

function show(sentence: Element) {
  const { left, width, top, bottom } = sentence.getBoundingClientRect();
  const view = window.visualViewport;
  // The keyboard may lie over the page, and is no element of it.
  const isUnderKeyboard = view !== null && bottom > view.offsetTop + view.height;
  const isCovered = [top + 1, bottom - 1].some((y) => {
    const layers = document.elementsFromPoint(left + width / 2, y);
    // The question that she has just answered is still fading.
    const upper = layers.find((layer) => !layer.closest("[data-state=closed]"));
    return !upper || !sentence.contains(upper);
  });
  if (isUnderKeyboard || isCovered) sentence.scrollIntoView({ block: "center" });
}
