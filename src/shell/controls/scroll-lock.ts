let roomHolders = 0;
let locks = 0;
let before = { overflow: "", touchAction: "" };

/** A locked page loses its scroll bar and would jump sideways, so the bar's room stays until the returned function is called. */
export function keepScrollRoom(): () => void {
  const page = document.documentElement;
  // A phone's bar takes no room, and measuring would hold up the first picture of the panel.
  const canHaveRoom = roomHolders === 0 && matchMedia("(hover: hover)").matches;
  if (canHaveRoom && innerWidth > page.clientWidth) page.dataset.scrollRoom = "";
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
