import { createServer, type RequestListener } from "node:http";
import { getRequestListener } from "@hono/node-server";
import { CallError, errorBody } from "./errors";

/** Longer than browsers and reverse proxies keep one idle: a connection closed in the moment of its reuse loses a call. */
const KEEP_ALIVE = 75_000;
/** For a phone that sends a backup over a slow network. */
const REQUEST_LASTS = 15 * 60_000;

export type Fetch = Parameters<typeof getRequestListener>[0];

/** Answers on the port (0: any free one) until `close`, which lets running requests end for a while. */
export function listen(fetch: Fetch, port: number, host?: string) {
  const errorHandler = () => {
    const error = new CallError(400, "bad_request", "درخواست قابل خواندن نیست.");
    return Response.json(errorBody(error), { status: error.status });
  };
  return listenWith(getRequestListener(fetch, { errorHandler }), port, host);
}

export async function listenWith(listener: RequestListener, port: number, host?: string) {
  const http = createServer({ keepAliveTimeout: KEEP_ALIVE, requestTimeout: REQUEST_LASTS }, listener);
  await new Promise<void>((resolve, reject) => {
    http.once("error", reject);
    http.listen(port, host, resolve);
  });

  const address = http.address();
  return {
    port: typeof address === "object" && address ? address.port : port,
    close: () =>
      new Promise<void>((resolve) => {
        const patience = setTimeout(() => http.closeAllConnections(), 5000);
        http.close(() => {
          clearTimeout(patience);
          resolve();
        });
      }),
  };
}
