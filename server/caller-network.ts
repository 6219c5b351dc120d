import { isIPv6 } from "node:net";
import { getConnInfo } from "@hono/node-server/conninfo";
import type { Context } from "hono";
import { log } from "./errors";
import type { Fetch } from "./listen";

/**
 * The network that a call comes from, for limits. A caller can write any address into the header; only the entries
 * that our own reverse proxies have added at its end say the truth.
 */
export function callerNetwork(context: Context, reverseProxies: number): string {
  const forwarded = context.req.header("X-Forwarded-For")?.split(",") ?? [];
  const told = reverseProxies > 0 ? forwarded.at(-reverseProxies)?.trim() : undefined;
  return networkOf(told || getConnInfo(context).remote.address || "unknown");
}

/** Without the setting, the first call through a proxy tells the operator what goes wrong. */
export function tellOfProxies(fetch: Fetch): Fetch {
  let isTold = false;
  return (request, ...rest) => {
    if (!isTold && request.headers.has("X-Forwarded-For")) {
      isTold = true;
      log(
        "Calls come through a reverse proxy, but REVERSE_PROXIES isn't set: all teachers share the limits of one address.",
      );
    }
    return fetch(request, ...rest);
  };
}

/** One household or phone has a whole IPv6 network to itself, named by the first half of its addresses. */
export function networkOf(address: string): string {
  const [, version4] = /^::ffff:(\d+\.\d+\.\d+\.\d+)$/i.exec(address) ?? [];
  if (version4) return version4;
  if (!isIPv6(address)) return address;
  const [start = "", end = ""] = address.toLowerCase().split("::");
  const before = start.split(":").filter(Boolean);
  const after = end.split(":").filter(Boolean);
  const zeros = Array.from({ length: 8 - before.length - after.length }, () => "0");
  return [...before, ...zeros, ...after].slice(0, 4).join(":");
}
