import type { Context } from "hono";
import { CallError } from "./errors";
import type { Services } from "./services";

const HOUR = 60 * 60 * 1000;

/**
 * For calls that strangers may make: refuses what one network asks beyond `most` in an hour. Counted in memory, hour
 * by hour, so that nobody can fill the server by calling it.
 */
export function hourlyLimit(most: number, { now, networkOf }: Services) {
  let hour = 0;
  const calls = new Map<string, number>();
  return (context: Context) => {
    if (now() >= hour + HOUR) {
      hour = now();
      calls.clear();
    }
    const network = networkOf(context);
    const count = (calls.get(network) ?? 0) + 1;
    if (count > most)
      throw new CallError(429, "ip_rate_limited", "از این شبکه درخواست زیاد بوده. کمی بعد تلاش کن.", {
        retryAfter: Math.ceil((hour + HOUR - now()) / 1000),
      });
    calls.set(network, count);
  };
}
