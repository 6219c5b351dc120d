import { once } from "node:events";
import { Agent, get } from "node:http";
import { connect } from "node:net";
import { text } from "node:stream/consumers";
import { setTimeout as wait } from "node:timers/promises";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { listen } from "./listen";

const CALL = "POST / HTTP/1.1\r\nHost: localhost\r\nContent-Length: 4\r\n\r\n";

afterEach(() => void vi.useRealTimers());

async function openConnection(port: number) {
  const connection = connect(port, "127.0.0.1");
  onTestFinished(() => void connection.destroy());
  await once(connection, "connect");
  return connection;
}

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

test("a call that runs when the server is told to stop is the last of its connection", async () => {
  let end: Promise<void> | undefined;
  const network = await listen(
    () => {
      end = network.closeGently();
      return new Response("answer");
    },
    0,
    "127.0.0.1",
  );
  const { headers } = await fetch(`http://127.0.0.1:${network.port}`);
  expect(headers.get("connection")).toBe("close");
  await end;
});

test("a stop answers what a busy server hasn't read yet, and waits for no silent connection", async () => {
  const { port, closeGently } = await listen(
    async (request) => new Response(await request.text()),
    0,
    "127.0.0.1",
  );
  await openConnection(port);
  const connection = await openConnection(port);
  connection.write(`${CALL}1st.`);
  await once(connection, "data");
  const answer = text(connection);

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const end = closeGently();
  // As after long work: what is due comes before what has arrived.
  await wait(0);
  connection.write(`${CALL}2nd.`);
  vi.advanceTimersByTime(1000);
  expect(await answer).toContain("2nd.");
  await end;
});

test("a stop waits for a slow call, but not for ever", async () => {
  let tellOfCall = () => {};
  const isCalled = new Promise<void>((resolve) => {
    tellOfCall = resolve;
  });
  const answer = async (request: Request) => {
    tellOfCall();
    return new Response(await request.text());
  };
  const { port, closeGently } = await listen(answer, 0, "127.0.0.1");
  const connection = await openConnection(port);
  connection.write(`${CALL}1s`);
  await isCalled;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const end = closeGently();
  vi.advanceTimersByTime(5000);
  await end;
});
