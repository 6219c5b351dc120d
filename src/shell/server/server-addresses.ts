import { isPhoneShell } from "@/platform/native";
import { repositories } from "@/store/repositories/repositories";
import { parseAddress } from "./parse-address";

/** Stands between a server address and the path of every call. */
export const API_VERSION = "v1";

/** Where the pages come from, the server answers too. In the phone shell they come from the phone itself, so there the build names the site. */
const site = isPhoneShell() ? import.meta.env.NEXT_PUBLIC_SITE_URL : location.origin;
const siteEndpoint = site ? `${withoutSlashes(site)}/api` : "";

export const DEFAULT_API_ENDPOINTS: readonly string[] = [
  import.meta.env.NEXT_PUBLIC_API_BASE_URL || siteEndpoint,
  siteEndpoint,
];

/** The addresses to try, the one that answered last first. */
export async function listServerAddresses(): Promise<string[]> {
  const settings = await repositories.appSettings.getSettings();
  const stored = [settings?.apiBaseUrl, ...(settings?.apiEndpoints ?? [])].filter(isSoundAddress);
  return [...new Set([...stored, ...DEFAULT_API_ENDPOINTS])].filter((address) => address.trim());
}

/** Notes who answered, and where the server wants to be found from now on. */
export async function rememberServerAddress(base: string, endpoints: unknown): Promise<void> {
  const settings = await repositories.appSettings.getSettings();
  if (!settings) return;
  const sound = Array.isArray(endpoints) ? endpoints.filter(isSoundAddress) : [];
  const known = settings.apiEndpoints ?? [];
  const apiEndpoints = sound.length ? sound : known;
  if (settings.apiBaseUrl === base && JSON.stringify(known) === JSON.stringify(apiEndpoints)) return;
  await repositories.appSettings.patch({ apiBaseUrl: base, apiEndpoints });
}

export function callAddress(base: string, path: string): string {
  return `${withoutSlashes(base)}/${API_VERSION}${path}`;
}

function withoutSlashes(address: string): string {
  return address.replace(/\/+$/, "");
}

const LOOPBACK = /^(localhost|127(\.\d+){3}|\[::1\])$/;

/** Tokens and names travel there: only encrypted, within this device, or to where the pages themselves come from. */
function isSoundAddress(address: unknown): address is string {
  const url = typeof address === "string" ? parseAddress(address) : undefined;
  if (url?.protocol !== "http:") return url?.protocol === "https:";
  return LOOPBACK.test(url.hostname) || url.origin === location.origin;
}
