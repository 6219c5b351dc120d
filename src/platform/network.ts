import { inShell, isPhoneShell, listenInShell } from "./native";

const loadNetwork = () => inShell(() => import("@capacitor/network"));

async function readShellNetwork(): Promise<boolean> {
  const { Network } = await loadNetwork();
  return (await Network.getStatus()).connected;
}

/** A browser that keeps no such flag counts as online. */
const browserIsOnline = () => navigator.onLine !== false;

/** Asks anew: the phone shell where there is one, else the browser. */
export async function readOnline(): Promise<boolean> {
  if (!isPhoneShell()) return browserIsOnline();
  return readShellNetwork().catch(browserIsOnline);
}

const listeners = new Set<(online: boolean) => void>();
/** The shell's latest word. Kept only while somebody listens, because later it would be stale. */
let shellOnline: boolean | undefined;
let stopWatching = () => {};

/** The state at hand, without waiting. */
export function isOnline(): boolean {
  return shellOnline ?? browserIsOnline();
}

/** Tells every change between online and offline. Returns the removal. */
export function onOnlineChange(listener: (online: boolean) => void): () => void {
  if (listeners.size === 0) stopWatching = watch();
  listeners.add(listener);
  return () => {
    if (listeners.delete(listener) && listeners.size === 0) stopWatching();
  };
}

function watch(): () => void {
  let told = isOnline();
  const tell = () => {
    if (isOnline() === told) return;
    told = isOnline();
    for (const listener of listeners) listener(told);
  };
  const stopShell = isPhoneShell() ? watchShell(tell) : undefined;
  window.addEventListener("online", tell);
  window.addEventListener("offline", tell);
  return () => {
    stopShell?.();
    window.removeEventListener("online", tell);
    window.removeEventListener("offline", tell);
  };
}

function watchShell(tell: () => void): () => void {
  let watching = true;
  const hear = (connected: boolean) => {
    shellOnline = connected;
    tell();
  };
  const stop = listenInShell<{ connected: boolean }>(
    async (add) => (await loadNetwork()).Network.addListener("networkStatusChange", add),
    ({ connected }) => hear(connected),
  );
  // The first answer may come after a change was heard, and is old by then.
  readShellNetwork()
    .then((connected) => watching && shellOnline === undefined && hear(connected))
    .catch(() => undefined);
  return () => {
    watching = false;
    shellOnline = undefined;
    stop();
  };
}
