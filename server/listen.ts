import { createServer, type RequestListener, type ServerResponse } from "node:http";
import { Server, type Socket } from "node:net";
import { getRequestListener } from "@hono/node-server";
import { CallError, errorBody } from "./errors";

/** Caddy keeps one idle for two minutes, and a connection that is closed in the moment of its reuse loses a call. */
const KEEP_ALIVE = 130_000;
/** For a phone that sends a backup over a slow network. */
const REQUEST_LASTS = 15 * 60_000;
/** Connections that come in one moment. Whoever finds no place tries again after seconds, in the end after half a minute. */
const MOST_WAITING = 4096;
const GRACE = 1000;
const PATIENCE = 5000;

export type Fetch = Parameters<typeof getRequestListener>[0];

/** A port (0: any free one), or the number of a socket that the system holds for the server. */
export type Port = number | { fd: number };

/** Answers there until `close`, which lets running requests end for a while. */
export function listen(fetch: Fetch, port: Port, host?: string) {
  const errorHandler = () => {
    const error = new CallError(400, "bad_request", "درخواست قابل خواندن نیست.");
    return Response.json(errorBody(error), { status: error.status });
  };
  return listenWith(getRequestListener(fetch, { errorHandler }), port, host);
}

export async function listenWith(listener: RequestListener, port: Port, host?: string) {
  let isClosing = false;
  const running = new Set<ServerResponse>();
  const connections = new Set<Socket>();
  const options = { keepAliveTimeout: KEEP_ALIVE, requestTimeout: REQUEST_LASTS };
  const http = createServer(options, (request, response) => {
    if (isClosing) response.shouldKeepAlive = false;
    running.add(response);
    response.once("close", () => running.delete(response));
    return listener(request, response);
  });
  http.on("connection", (connection) => {
    connections.add(connection);
    connection.once("close", () => connections.delete(connection));
  });
  await new Promise<void>((resolve, reject) => {
    http.once("error", reject);
    http.listen(typeof port === "number" ? { port, host } : port, MOST_WAITING, resolve);
  });

  const closeIdle = () => {
    http.closeIdleConnections();
    // To that method a connection over which nothing has ever come isn't idle.
    for (const connection of connections) if (connection.bytesRead === 0) connection.destroy();
  };
  const close = (grace: number) =>
    new Promise<void>((resolve) => {
      isClosing = true;
      for (const response of running) response.shouldKeepAlive = false;
      // For connections whose present answer has already promised that they stay.
      http.keepAliveTimeout = GRACE;
      const timers = [
        // A busy server first reads what has come: until then the connection of a waiting call seems idle.
        setTimeout(() => setImmediate(closeIdle), grace),
        setTimeout(() => http.closeAllConnections(), PATIENCE),
      ];
      // The method of `http` itself would close idle connections at once.
      Server.prototype.close.call(http, () => {
        for (const timer of timers) clearTimeout(timer);
        resolve();
      });
    });
  const address = http.address();
  return {
    port: typeof address === "object" && address ? address.port : 0,
    close: () => close(0),
    /**
     * A proxy may be sending a call over a connection that seems idle here, and can't repeat it. For a second such calls
     * are answered too. Every answer is the last one of its connection, so that nothing more comes over it.
     */
    closeGently: () => close(GRACE),
  };
}
