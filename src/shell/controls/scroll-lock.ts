let roomHolders = 0;
let locks = 0;
let before = { overflow: "", touchAction: "" };

/** A locked page loses its scroll bar. The bar's room always stays; until the returned function is called it takes part in the scrim. */
export function keepScrollRoom(): () => void {
  const page = document.documentElement;
  page.dataset.scrollRoom = "";
  roomHolders++;
  return () => {
    roomHolders--;
    if (roomHolders === 0) delete page.dataset.scrollRoom;
  };
}

/** One lock for all responsive sheets: the first takes the page, the last to go gives it back as it was. */
export function lockPageScroll(): () => void {
  const { style } = document.body;
  const giveRoomBack = keepScrollRoom();
  if (locks === 0) {
    before = { overflow: style.overflow, touchAction: style.touchAction };
    style.overflow = "hidden";
    style.touchAction = "none";
  }
  locks++;
  return () => {
    locks--;
    if (locks === 0) Object.assign(style, before);
    giveRoomBack();
  };
}
