import { isPhoneShell } from "@/platform/native";
import { DorvikStore } from "@/platform/native-modules";

/** "site" is any phone installation that didn't come from the app store. */
export type InstallSource = "web" | "bazaar" | "site";

const STORE_ERRORS = [
  "not_configured",
  "bazaar_not_installed",
  "bazaar_not_supported",
  "canceled",
  "failed",
] as const;
type StoreErrorCode = (typeof STORE_ERRORS)[number];

export type StoreCallResult =
  { ok: true; data: unknown } | { ok: false; error: StoreErrorCode; message: string };

let source: Promise<InstallSource> | undefined;

export function getInstallSource(): Promise<InstallSource> {
  source ??= readInstallSource();
  return source;
}

async function readInstallSource(): Promise<InstallSource> {
  if (!isPhoneShell()) return "web";
  const installed = await DorvikStore.installSource().catch(() => undefined);
  return installed?.source === "bazaar" ? "bazaar" : "site";
}

/** Opens the application's page in the app store. Never rejects. */
export function openBazaarPage(): Promise<StoreCallResult> {
  return resultOf(DorvikStore.openStorePage());
}

/** Opens an address outside the application. Never rejects; in a browser it always fails. */
export function openInSystemBrowser(url: string): Promise<StoreCallResult> {
  return resultOf(DorvikStore.openInBrowser({ url }));
}

async function resultOf(call: Promise<unknown>): Promise<StoreCallResult> {
  try {
    return { ok: true, data: await call };
  } catch (error) {
    const { code = "", message = String(error) } = error instanceof Error ? (error as CodedError) : {};
    return { ok: false, error: STORE_ERRORS.find((known) => known === code) ?? "failed", message };
  }
}

type CodedError = Error & { code?: string };
