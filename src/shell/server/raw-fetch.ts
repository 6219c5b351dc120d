import { keptWebFetch } from "@/platform/native";

/** Whether the phone shell has routed the page's requests through its native code. */
export function isFetchPatched(): boolean {
  return keptWebFetch() !== undefined;
}

/** For binary bodies and large answers, which the phone's native requests would carry as text. */
export function rawFetch(address: string, init?: RequestInit): Promise<Response> {
  return (keptWebFetch() ?? fetch)(address, init);
}
