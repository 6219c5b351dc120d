import { tabChannel } from "@/platform/broadcast";
import { tabStorage } from "@/platform/storage";
import { startAfresh } from "./start-afresh";

const channel = () => tabChannel("dorvik-device");

export function announceDeviceWipe(): void {
  channel().post({ type: "wiped" });
}

/** Reacts when another tab has wiped the device: by default it starts afresh. Returns the removal. */
export function listenForDeviceWipe(react: () => void = startAfresh): () => void {
  return channel().listen((message) => {
    const isWipe = typeof message === "object" && message && Reflect.get(message, "type") === "wiped";
    if (!isWipe) return;
    // The other tab can't reach what this one keeps for itself, such as the students typed into the first run.
    tabStorage.clear();
    react();
  });
}
