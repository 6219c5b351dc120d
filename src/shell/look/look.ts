import type { Look } from "@/store/core/records";

export const LOOK_OPTIONS: readonly Look[] = ["glass", "soft"];

interface DeviceClass {
  /** In gigabytes. */
  deviceMemory?: number;
  hardwareConcurrency?: number;
}

export function normalizeLook(value: unknown): Look | undefined {
  return LOOK_OPTIONS.find((look) => look === value);
}

/** An unknown figure says nothing against the device. */
export function isLowEndDevice({ deviceMemory, hardwareConcurrency }: DeviceClass = navigator): boolean {
  return isLow(deviceMemory, 2) || isLow(hardwareConcurrency, 4);
}

/** Without a choice of the teacher's, weak phones get the look that is lighter to draw. */
export function resolveLook(look: unknown, device?: DeviceClass): Look {
  return normalizeLook(look) ?? (isLowEndDevice(device) ? "soft" : "glass");
}

export function applyLook(look: unknown, device?: DeviceClass): Look {
  const resolved = resolveLook(look, device);
  document.documentElement.dataset.look = resolved;
  return resolved;
}

function isLow(figure: unknown, limit: number): boolean {
  return typeof figure === "number" && figure > 0 && figure <= limit;
}
