import { useEffect, useEffectEvent } from "react";
import { isPhoneShell, leaveApp, onBackButton } from "@/platform/native";
import { addressOf } from "@/shell/addresses";

const closeActions: (() => void)[] = [];
let watcher: CloseWatcher | undefined;

/** Lets the phone's back button or gesture close what is open now. Call the returned function when it closes, whichever way. */
export function registerSheetClose(close: () => void): () => void {
  const action = () => close();
  closeActions.push(action);
  watchGesture();
  return () => {
    const index = closeActions.indexOf(action);
    if (index >= 0) closeActions.splice(index, 1);
    watchGesture();
  };
}

/**
 * In a browser the gesture would leave the page with all that was typed. One watcher stands for everything that is
 * open: of several, the browser closes those together that came without a tap of their own.
 */
function watchGesture(): void {
  if (closeActions.length === 0) {
    watcher?.destroy();
    watcher = undefined;
  } else if (!watcher && "CloseWatcher" in window && !isPhoneShell()) {
    watcher = new CloseWatcher();
    watcher.onclose = () => {
      watcher = undefined;
      closeActions.at(-1)?.();
      watchGesture();
    };
  }
}

/** The same for a sheet or dialog that knows whether it is open. */
export function useSheetClose(open: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  useEffect(() => (open ? registerSheetClose(() => close()) : undefined), [open]);
}

/** One press does one thing: it closes the latest overlay, else goes back a page, else leaves the application. Mounted once. */
export function useAndroidBack(): void {
  useEffect(
    () =>
      onBackButton(({ canGoBack }) => {
        const close = closeActions.at(-1);
        if (close) close();
        else if (canGoBack) history.back();
        else void leaveApp();
      }),
    [],
  );
}

type Navigate = (to: string, options?: { replace?: boolean }) => void;

/** For leaving a page after a save: back to where the teacher came from, or to the fallback after a deep link. */
export function backOrReplace(navigate: Navigate, fallback: string): void {
  if (hasPageBehind()) history.back();
  else navigate(fallback, { replace: true });
}

/** Leads to an address that may be the page behind: it stands in the history once, however often she goes there and back. */
export function returnTo(navigate: Navigate, address: string): void {
  const { navigation } = window;
  // Older browsers don't tell, and get one more entry.
  const behind = navigation?.entries?.()[(navigation.currentEntry?.index ?? 0) - 1]?.url;
  if (behind && addressOf(new URL(behind).pathname) === address) history.back();
  else navigate(address, { replace: true });
}

function hasPageBehind(): boolean {
  return window.navigation?.canGoBack ?? history.length > 1;
}
