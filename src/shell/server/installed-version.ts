import { isPhoneShell, readAppInfo } from "@/platform/native";

export const APP_VERSION = "1.7.10";
/** Versions are compared by this number only. */
export const APP_VERSION_CODE = 40;

export interface InstalledVersion {
  code: number | null;
  name: string | null;
}

/** In the phone shell the installed package answers: its pages may be older than the package around them. */
export async function getInstalledVersion(): Promise<InstalledVersion> {
  if (!isPhoneShell()) return { code: APP_VERSION_CODE, name: APP_VERSION };
  try {
    const { build, version } = await readAppInfo();
    const code = Number.parseInt(build, 10);
    if (Number.isFinite(code)) return { code, name: version || null };
  } catch {
    // Answered below: nothing is known.
  }
  return { code: null, name: null };
}
