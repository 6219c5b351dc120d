import type { AppPlugin } from "@capacitor/app";
import type { BrowserPlugin } from "@capacitor/browser";
import type { NetworkPlugin } from "@capacitor/network";
import type { SharePlugin } from "@capacitor/share";
import type { MediaPlugin } from "@capacitor-community/media";
import type { SpeechRecognitionPlugin } from "@capacitor-community/speech-recognition";
import { onTestFinished, vi } from "vitest";
import type { DorvikStoreModule, SmsOtpModule, SystemBarColorModule } from "@/platform/plugins";
import { createFileStore } from "./fake-phone-files";
import { until } from "./until";

/** What the phone tells by itself. */
interface PhoneEvents {
  appStateChange: { isActive: boolean };
  backButton: { canGoBack: boolean };
  networkStatusChange: { connected: boolean };
  smsOtp: { text: string };
}

/** The native sides of the plugins, answering like a phone in good order. */
function createPlugins(files: Map<string, Uint8Array<ArrayBuffer>>) {
  const App: Pick<AppPlugin, "getInfo" | "minimizeApp"> = {
    getInfo: async () => ({ name: "دورویک معلم", id: "fake", build: "40", version: "1.7.10" }),
    minimizeApp: async () => {},
  };
  const Browser: Pick<BrowserPlugin, "open"> = { open: async () => {} };
  const Share: Pick<SharePlugin, "share"> = { share: async () => ({}) };
  const Network: Pick<NetworkPlugin, "getStatus"> = {
    getStatus: async () => ({ connected: navigator.onLine, connectionType: "unknown" }),
  };
  const SpeechRecognition: Pick<
    SpeechRecognitionPlugin,
    "available" | "checkPermissions" | "requestPermissions" | "start" | "stop"
  > = {
    available: async () => ({ available: true }),
    checkPermissions: async () => ({ speechRecognition: "granted" }),
    requestPermissions: async () => ({ speechRecognition: "granted" }),
    start: async () => ({ matches: [] }),
    stop: async () => {},
  };
  const albums: { name: string; identifier: string }[] = [];
  const Media: Pick<MediaPlugin, "getAlbums" | "createAlbum" | "savePhoto" | "saveVideo"> = {
    getAlbums: async () => ({ albums }),
    createAlbum: async ({ name }) => void albums.push({ name, identifier: `album ${albums.length + 1}` }),
    savePhoto: async () => ({}),
    saveVideo: async () => ({}),
  };
  const SmsOtpPlugin: Omit<SmsOtpModule, "addListener"> = {
    startSmsCodeHint: async () => {},
    stopSmsCodeHint: async () => {},
    readClipboard: async () => ({ text: "" }),
  };
  const SystemBarColor: SystemBarColorModule = {
    set: async () => {},
    getFontScale: async () => ({ scale: 1 }),
  };
  const DorvikStore: DorvikStoreModule = {
    installSource: async () => ({ source: "site" }),
    openStorePage: async () => {},
    openInBrowser: async () => {},
  };
  const Filesystem = createFileStore(files);
  return vi.mockObject(
    {
      App,
      Browser,
      Share,
      Network,
      Media,
      SpeechRecognition,
      SmsOtpPlugin,
      SystemBarColor,
      DorvikStore,
      Filesystem,
    },
    { spy: true },
  );
}

class FakePhone {
  readonly files = new Map<string, Uint8Array<ArrayBuffer>>();
  /** Every method is a mock: `phone.plugins.SystemBarColor.set.mockRejectedValueOnce(new Error("refused"))`. */
  readonly plugins = createPlugins(this.files);
  readonly listeners = new Map<string, { event: string; hear(data: object): void }>();

  /** The content of a text file, a byte-order mark included. */
  readText(name: string): string {
    return new TextDecoder("utf-8", { ignoreBOM: true }).decode(this.files.get(name));
  }

  isHeard(event: keyof PhoneEvents): boolean {
    return [...this.listeners.values()].some((listener) => listener.event === event);
  }

  /** Waits for a listener first: the house adds them only once a plugin's script has arrived. */
  async tell<Name extends keyof PhoneEvents>(event: Name, data: PhoneEvents[Name]): Promise<void> {
    await until(() => {
      if (!this.isHeard(event)) throw new Error(`Nobody listens to ${event}.`);
    });
    this.tellNow(event, data);
  }

  tellNow<Name extends keyof PhoneEvents>(event: Name, data: PhoneEvents[Name]): void {
    for (const listener of [...this.listeners.values()]) if (listener.event === event) listener.hear(data);
  }
}

let phone: FakePhone | undefined;

/** Lets the page run inside a phone shell until the test has ended. */
export function installPhone(): FakePhone {
  const installed = new FakePhone();
  phone = installed;
  const followBrowser = () => installed.tellNow("networkStatusChange", { connected: navigator.onLine });
  Object.assign(window, {
    androidBridge: {},
    CapacitorWebFetch: (...call: Parameters<typeof fetch>) => fetch(...call),
  });
  window.addEventListener("online", followBrowser);
  window.addEventListener("offline", followBrowser);
  onTestFinished(() => {
    phone = undefined;
    Reflect.deleteProperty(window, "androidBridge");
    Reflect.deleteProperty(window, "CapacitorWebFetch");
    window.removeEventListener("online", followBrowser);
    window.removeEventListener("offline", followBrowser);
  });
  return installed;
}

const listening = ["addListener", "removeListener"].map((name) => ({ name }));
let listenerCount = 0;

/**
 * The bridge that a phone shell lays into its page. It stays for the whole test file, because a plugin looks for
 * its native side only once, when it is registered. Without a phone behind it every call fails, as in a browser.
 */
window.Capacitor ??= {};
Object.assign(window.Capacitor, {
  PluginHeaders: Object.entries(createPlugins(new Map())).map(([name, plugin]) => ({
    name,
    methods: [...Object.keys(plugin).map((method) => ({ name: method, rtype: "promise" })), ...listening],
  })),

  isNativePlatform: () => phone !== undefined,

  convertFileSrc: (address: string) => address.replace("file://", "https://localhost/_capacitor_file_"),

  async nativePromise(plugin: string, method: string, options: object = {}) {
    if (!phone) throw new Error(`"${plugin}" plugin is not implemented on web`);
    const side = Reflect.get(phone.plugins, plugin);
    // Only what JSON can carry crosses the bridge.
    return Reflect.get(side, method)(JSON.parse(JSON.stringify(options)));
  },

  nativeCallback(
    _plugin: string,
    method: string,
    { eventName, callbackId }: { eventName: string; callbackId?: string },
    hear: (data: object) => void,
  ) {
    if (callbackId) phone?.listeners.delete(callbackId);
    if (method !== "addListener") return "";
    listenerCount += 1;
    phone?.listeners.set(String(listenerCount), { event: eventName, hear });
    return String(listenerCount);
  },
});
