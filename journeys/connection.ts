import { randomInt } from "node:crypto";
import { createServer, type IncomingMessage, request, type ServerResponse } from "node:http";
import { pipeline } from "node:stream";

/** What can become of a call on its way. With the last two the server has done its work, and nobody learns of it. */
export type Fault = "refuse" | "silent" | "html 502" | "stall" | "drop answer";

/** The way between the browser and the server. It passes everything on until it is told to misbehave. */
export class Connection {
  /** What has arrived here from the browser, as "POST /api/v1/crash", oldest first. */
  readonly calls: string[] = [];
  address = "";
  readonly #target: string;
  #caller = "";
  #fault?: { kind: Fault; path: string };
  readonly #proxy = createServer({ keepAliveTimeout: 300_000 }, (incoming, outgoing) =>
    this.#answer(incoming, outgoing),
  );

  private constructor(target: string) {
    this.#target = target;
  }

  static async open(target: string): Promise<Connection> {
    const connection = new Connection(target);
    const proxy = connection.#proxy;
    await new Promise<void>((resolve, reject) => proxy.once("error", reject).listen(0, resolve));
    const address = proxy.address();
    if (typeof address !== "object" || !address) throw new Error("The connection has no port.");
    connection.address = `http://localhost:${address.port}`;
    return connection;
  }

  /** From now on every call whose path begins so goes wrong. "/" also keeps pages and scripts from arriving. */
  fail(kind: Fault, path = "/api/") {
    this.#fault = { kind, path };
  }

  recover() {
    this.#fault = undefined;
  }

  /** For another journey, which comes from an address of its own: the server's limits must not add up over many of them. */
  renew() {
    this.calls.length = 0;
    this.#caller = `10.${randomInt(256)}.${randomInt(256)}.${randomInt(256)}`;
  }

  close() {
    this.#proxy.close();
    this.#proxy.closeAllConnections();
  }

  #answer(incoming: IncomingMessage, outgoing: ServerResponse) {
    const { method, url = "/", headers, socket } = incoming;
    // The browser's own question before a call to another origin is no call.
    const isCall = method !== "OPTIONS";
    if (isCall) this.calls.push(`${method} ${url}`);
    const fault = isCall && this.#fault && url.startsWith(this.#fault.path) ? this.#fault.kind : undefined;

    if (fault === "refuse") return socket.resetAndDestroy();
    if (fault === "silent") return incoming.resume();
    if (fault === "html 502")
      return outgoing
        .writeHead(502, { "Content-Type": "text/html", "Access-Control-Allow-Origin": "*" })
        .end("<h1>502 Bad Gateway</h1>");

    const onward = request(
      new URL(url, this.#target),
      {
        method,
        agent: false,
        headers: { ...headers, connection: "close", "x-forwarded-for": this.#caller },
      },
      (answer) => {
        if (fault === "drop answer") return answer.resume().on("end", () => socket.destroy());
        outgoing.writeHead(answer.statusCode ?? 500, { ...answer.headers, connection: "keep-alive" });
        if (fault === "stall") {
          outgoing.flushHeaders();
          return answer.resume();
        }
        pipeline(answer, outgoing, () => {});
      },
    );
    onward.on("error", () => socket.destroy());
    pipeline(incoming, onward, () => {});
  }
}
