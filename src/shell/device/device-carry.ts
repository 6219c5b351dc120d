import { browserStorage, type KeyedStorage } from "@/platform/storage";
import type { AppSettings } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

const CARRY_KEY = "dorvik.device.carry";
const CARRIED_FIELDS = ["theme", "look", "fontScale", "apiBaseUrl", "apiEndpoints"] as const;

/** What a device keeps when everything else on it is erased. It waits in browser storage for the next start. */
export type DeviceCarry = Partial<Pick<AppSettings, (typeof CARRIED_FIELDS)[number]>>;

export function pickDeviceCarry(source: unknown): DeviceCarry {
  if (typeof source !== "object" || source === null) return {};
  const fields = CARRIED_FIELDS.map((name) => [name, Reflect.get(source, name)] as const);
  return Object.fromEntries(fields.filter(([, value]) => value != null));
}

export function storeDeviceCarry(carry: DeviceCarry, storage: KeyedStorage): void {
  if (Object.keys(carry).length) storage.writeJson(CARRY_KEY, carry);
}

/** True when there was something to carry and it now stands in the settings. Never rejects: what fails waits for the next start. */
export async function applyDeviceCarry({ storage = browserStorage } = {}): Promise<boolean> {
  if (storage.read(CARRY_KEY) === null) return false;
  try {
    await repositories.appSettings.ensureSettings({ appVersion: "1.0.0" });
    await repositories.appSettings.patch(pickDeviceCarry(storage.readJson(CARRY_KEY)));
  } catch {
    return false;
  }
  storage.remove(CARRY_KEY);
  return true;
}
