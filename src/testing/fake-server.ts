import { onTestFinished, vi } from "vitest";

export interface ServerCall {
  method: string;
  /** Before "/v1". */
  base: string;
  path: string;
  token: string | undefined;
  // biome-ignore lint/suspicious/noExplicitAny: tests compare it with what they expect.
  body: any;
}

type Answer = (call: ServerCall) => object | string | Promise<object | string>;

/** What a server in good order says to a device that it knows. */
const ANSWERS: Record<string, Answer> = {
  "POST /device/register": () => ({ deviceId: "device-1", token: "token-1" }),
  "POST /account/teacher-name": () => ({}),
  "POST /auth/otp/request": ({ body }) => ({ phone: body.phone, resendAfter: 60 }),
  "POST /auth/otp/verify": ({ body }) => ({ phone: body.phone, action: "bound", evictedDevices: 0 }),
  "GET /devices": () => ({
    devices: [{ id: "device-1", platform: "web", isCurrent: true }],
    limit: 3,
  }),
  "POST /devices/revoke": () => ({}),
  "GET /app/version": () => ({
    latest: null,
    minSupported: null,
    versionName: null,
    releaseNotes: null,
    downloadUrl: null,
  }),
  "POST /crash": () => ({}),
  "GET /messages": () => ({ messages: [] }),
  "POST /messages/read": () => ({}),
  "POST /feedback": () => ({}),
};

class FakeServer {
  /** Every call that has reached the server, in order. */
  readonly calls: ServerCall[] = [];
  readonly #answers = new Map(Object.entries(ANSWERS));

  /** `answer("GET /messages", () => ({ messages }))`: an object goes out as JSON, a text as it is, a `Response` too. */
  answer(call: string, answer: Answer): void {
    this.#answers.set(call, answer);
  }

  refuse(call: string, status: number, error: { code: string; message?: string; [detail: string]: unknown }) {
    this.answer(call, () => Response.json({ error }, { status }));
  }

  /** From now on nothing gets through. */
  disconnect(): void {
    for (const call of this.#answers.keys()) {
      this.answer(call, () => Promise.reject(new TypeError("Failed to fetch")));
    }
  }

  /** The bodies of the calls of one kind: `bodiesOf("POST /crash")`. */
  bodiesOf(name: string): ServerCall["body"][] {
    return this.calls.filter((call) => nameOf(call) === name).map(({ body }) => body);
  }

  async take(call: ServerCall): Promise<Response> {
    this.calls.push(call);
    const answer = this.#answers.get(nameOf(call));
    if (!answer) return Response.json({ error: { code: "not_found" } }, { status: 404 });
    const given = await answer(call);
    if (given instanceof Response) return given;
    return new Response(typeof given === "string" ? given : JSON.stringify(given));
  }
}

const nameOf = ({ method, path }: ServerCall) => `${method} ${path.replace(/\?.*/, "")}`;

/** Takes the calls of the house's server until the test ends. Other requests go their way. */
export function installServer(): FakeServer {
  const server = new FakeServer();
  const send = window.fetch.bind(window);
  const fetch = vi.spyOn(window, "fetch").mockImplementation(async (input, init = {}) => {
    const [, base, path] = /^(.*?)\/v1(\/.*)$/.exec(String(input)) ?? [];
    if (!base || !path) return send(input, init);
    const headers = new Headers(init.headers);
    return server.take({
      method: init.method ?? "GET",
      base,
      path,
      token: headers.get("Authorization")?.replace("Bearer ", ""),
      body: typeof init.body === "string" ? JSON.parse(init.body) : init.body,
    });
  });
  onTestFinished(() => fetch.mockRestore());
  return server;
}
