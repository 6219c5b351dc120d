/**
 * For a field that shows another text than was typed, in its `onChange`. By itself the browser would put the caret at the end,
 * and whoever corrects something in the middle would write the next letter there.
 */
export function rewriteField(
  field: HTMLInputElement | HTMLTextAreaElement,
  change: (typed: string) => string,
): void {
  const text = change(field.value);
  // A keyboard that is still composing a word must not be disturbed.
  if (text === field.value) return;
  const caret = change(field.value.slice(0, field.selectionStart ?? undefined)).length;
  field.value = text;
  field.setSelectionRange(caret, caret);
}
