import { isPhoneShell } from "@/platform/native";

/** "site" is any phone installation that didn't come from the app store. */
export type InstallSource = "web" | "bazaar" | "site";

export type StoreErrorCode =
  "not_configured" | "bazaar_not_installed" | "bazaar_not_supported" | "canceled" | "failed";

export type StoreCallResult =
  { ok: true; data: unknown } | { ok: false; error: StoreErrorCode; message: string };

/** The phone shell isn't asked yet, so none of its installations is taken for the app store's. */
export async function getInstallSource(): Promise<InstallSource> {
  return isPhoneShell() ? "site" : "web";
}

/** Opens the application's page in the app store. Never rejects; it can't be opened yet. */
export async function openBazaarPage(): Promise<StoreCallResult> {
  return { ok: false, error: "failed", message: "The app store can't be opened yet." };
}
