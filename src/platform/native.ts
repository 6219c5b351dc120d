/** What the phone shell lays into the page before any script of ours runs. */
interface ShellBridge {
  isNativePlatform?(): boolean;
  convertFileSrc?(uri: string): string;
}

declare global {
  interface Window {
    Capacitor?: ShellBridge;
    CapacitorWebFetch?: typeof fetch;
  }
}

export function isPhoneShell(): boolean {
  return window.Capacitor?.isNativePlatform?.() ?? false;
}

/**
 * Fetches the script of a plugin, only inside the shell and only when it is needed. `load` must give a module,
 * never a plugin itself: a plugin answers to every name, so a promise would take it for another promise.
 */
export async function inShell<Module>(load: () => Promise<Module>): Promise<Module> {
  if (!isPhoneShell()) throw new Error("Only the phone shell offers this.");
  return load();
}

/**
 * Listens to an event of the shell until the returned function is called, even if that comes before the shell
 * has answered. In a browser, or when the shell refuses, nothing is ever heard.
 */
export function listenInShell<Event>(
  add: (hear: (event: Event) => void) => Promise<{ remove(): Promise<void> }>,
  listener: (event: Event) => void,
): () => void {
  let listening = true;
  const handle = add((event) => listening && listener(event)).catch(() => undefined);
  return () => {
    listening = false;
    handle.then((added) => added?.remove()).catch(() => undefined);
  };
}

const loadApp = () => inShell(() => import("@capacitor/app"));

/** The installed package: `build` is its number as text, `version` its name. */
export async function readAppInfo(): Promise<{ build: string; version: string }> {
  const { App } = await loadApp();
  return App.getInfo();
}

/** Tells each time the teacher comes back to the application. */
export function onAppActive(listener: () => void): () => void {
  return listenInShell<{ isActive: boolean }>(
    async (hear) => (await loadApp()).App.addListener("appStateChange", hear),
    ({ isActive }) => isActive && listener(),
  );
}

/** While somebody listens, the shell does nothing of its own on a press of the hardware button. */
export function onBackButton(listener: (press: { canGoBack: boolean }) => void): () => void {
  return listenInShell(async (hear) => (await loadApp()).App.addListener("backButton", hear), listener);
}

/** Sends the application to the background. It keeps running, so unsaved input survives a press too many. */
export async function leaveApp(): Promise<void> {
  const { App } = await loadApp();
  await App.minimizeApp();
}

/** A browser window inside the application. For the phone's own browser see `DorvikStore`. */
export async function openInAppBrowser(url: string): Promise<void> {
  const { Browser } = await inShell(() => import("@capacitor/browser"));
  await Browser.open({ url });
}

interface SharedFiles {
  title: string;
  /** Addresses as the file store gives them. */
  files: string[];
  dialogTitle?: string;
}

/** Ends when the sheet has done its work; fails with a message that holds "cancel" when the teacher closes it. */
export async function openShareSheet(shared: SharedFiles | { text: string }): Promise<void> {
  const { Share } = await inShell(() => import("@capacitor/share"));
  await Share.share(shared);
}

/** The web view's own HTTP function, which the shell keeps aside when it routes `fetch` through native code. */
export function keptWebFetch(): typeof fetch | undefined {
  return window.CapacitorWebFetch;
}
