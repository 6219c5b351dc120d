import { currentTime } from "@/platform/clock";
import { openInAppBrowser } from "@/platform/native";
import { browserStorage } from "@/platform/storage";
import { repositories } from "@/store/repositories/repositories";
import { openInSystemBrowser } from "./app-store";
import { SHORT_TIMEOUT } from "./backend-errors";
import { backendRequest } from "./backend-request";
import type { AppRelease } from "./device-answers";
import { getInstalledVersion } from "./installed-version";
import { parseAddress } from "./parse-address";
import { shareRunning } from "./share-running";

const DISMISSED_UPDATE_KEY = "app_update_dismissed_code";
const KNOWN_VERSION_KEY = "app_update_known_code";
const DISMISSED_MESSAGE_KEY = "app_message_dismissed_id";
const DAY_MS = 86_400_000;

export interface VersionCheckResult {
  /** The installed build number. */
  installed: number;
  release: AppRelease;
  hasUpdate: boolean;
  isObsolete: boolean;
}

/** A notice to the users of some versions: build numbers, null where there is no bound. */
interface VersionBounds {
  minVersion: number | null;
  maxVersion: number | null;
}

export const versionService = {
  /** Null when nothing could be learned. Never rejects; calls at the same moment share one check. */
  check: shareRunning(() => checkVersion().catch(() => null)),

  /** Whether the teacher put this build aside less than a day ago. */
  isDismissed(latest: number, now = currentTime().getTime()): boolean {
    const [build, time = ""] = browserStorage.read(DISMISSED_UPDATE_KEY)?.split(":") ?? [];
    const age = now - Number.parseInt(time, 10);
    return build === String(latest) && age >= 0 && age < DAY_MS;
  },

  dismiss(latest: number, now = currentTime().getTime()): void {
    browserStorage.write(DISMISSED_UPDATE_KEY, `${latest}:${now}`);
  },

  isMessageDismissed(id: string): boolean {
    return browserStorage.read(DISMISSED_MESSAGE_KEY) === id;
  },

  dismissMessage(id: string): void {
    browserStorage.write(DISMISSED_MESSAGE_KEY, id);
  },

  messageAppliesToInstalled(installed: number | null, { minVersion, maxVersion }: VersionBounds): boolean {
    if (installed === null) return true;
    return installed >= (minVersion ?? installed) && installed <= (maxVersion ?? installed);
  },

  /** Leads to the download page of the site that the address names. */
  async openDownload(url: string): Promise<void> {
    const page = downloadPage(url);
    if (!page || (await openInSystemBrowser(page)).ok) return;
    await openInAppBrowser(page).catch(() => window.open(page, "_blank", "noopener"));
  },
};

async function checkVersion(): Promise<VersionCheckResult | null> {
  const { code: installed, name } = await getInstalledVersion();
  if (installed === null) return null;
  const release = await backendRequest({
    method: "GET",
    path: "/app/version",
    timeoutMs: SHORT_TIMEOUT,
    answer: () => import("./device-answers").then((answers) => answers.appRelease),
  });
  const { latest, minSupported } = release;
  if (latest === null) return null;
  if (name) rememberVersionName(name).catch(() => undefined);
  return {
    installed,
    release,
    hasUpdate: latest > installed,
    isObsolete: minSupported !== null && installed < minSupported,
  };
}

async function rememberVersionName(appVersion: string): Promise<void> {
  const settings = await repositories.appSettings.getSettings();
  if (settings && settings.appVersion !== appVersion) {
    await repositories.appSettings.patch({ appVersion });
  }
}

/** The address comes from the server: one with another scheme, "javascript:" above all, could run as this page. */
function downloadPage(url: string): string | undefined {
  const address = parseAddress(url);
  switch (address?.protocol) {
    case "https:":
    case "http:":
      return `${address.origin}/#download`;
    case "bazaar:":
    case "market:":
      return url;
  }
}

/** Records the installed build number; true once after it has grown. */
export function postUpdateKnownCode(code: number | null): boolean {
  if (code === null) return false;
  try {
    const known = Number.parseInt(browserStorage.readOrThrow(KNOWN_VERSION_KEY) ?? "", 10);
    browserStorage.write(KNOWN_VERSION_KEY, String(code));
    return code > known;
  } catch {
    return false;
  }
}
