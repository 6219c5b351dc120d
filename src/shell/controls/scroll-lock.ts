let locks = 0;
let before = { overflow: "", touchAction: "" };

/** One lock for all responsive sheets: the first takes the page, the last to go gives it back as it was. */
export function lockPageScroll(): () => void {
  const { style } = document.body;
  if (locks === 0) {
    before = { overflow: style.overflow, touchAction: style.touchAction };
    style.overflow = "hidden";
    style.touchAction = "none";
  }
  locks++;
  return () => {
    locks--;
    if (locks === 0) Object.assign(style, before);
  };
}
