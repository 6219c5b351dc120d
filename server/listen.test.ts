import { Agent, get } from "node:http";
import { expect, onTestFinished, test } from "vitest";
import { listen } from "./listen";

test("a call over a connection that was open when the server is told to stop is still answered, as its last", async () => {
  const { port, closeGently } = await listen(() => new Response("answer"), 0, "127.0.0.1");
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });
  onTestFinished(() => agent.destroy());
  const call = () =>
    new Promise<string | undefined>((resolve, reject) => {
      get({ agent, port, host: "127.0.0.1" }, (response) =>
        response.resume().on("end", () => resolve(response.headers.connection)),
      ).on("error", reject);
    });
  expect(await call()).toBe("keep-alive");
  const end = closeGently();
  expect(await call()).toBe("close");
  await end;
  await expect(call()).rejects.toThrow("ECONNREFUSED");
});
