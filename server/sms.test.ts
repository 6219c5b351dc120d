import { Hono } from "hono";
import { expect, onTestFinished, test, vi } from "vitest";
import { listen } from "./listen";
import { sendSmsThrough } from "./sms";

const sms = { phone: "09121234567", code: "12345" };

async function startGateway(answer: () => Response | Promise<Response>) {
  const taken: unknown[] = [];
  const gateway = new Hono().post("/send", async (context) => {
    taken.push(await context.req.json());
    return answer();
  });
  const { port, close } = await listen(gateway.fetch, 0, "127.0.0.1");
  onTestFinished(close);
  return { taken, url: `http://127.0.0.1:${port}/send?key=secret` };
}

test("the gateway is given the number, the code and the whole text", async () => {
  const { taken, url } = await startGateway(() => new Response("queued", { status: 202 }));
  await sendSmsThrough(url)(sms);
  expect(taken).toEqual([{ ...sms, text: expect.stringMatching(/کد ورود: 12345/) }]);
});

test.each([
  ["a refusal", () => new Response(null, { status: 400 }), "sms_failed"],
  ["a redirect, which would send nothing", () => Response.redirect("http://127.0.0.1:1/"), "sms_failed"],
  ["a failure", () => new Response(null, { status: 500 }), "sms_unavailable"],
  ["silence", () => new Promise<Response>(() => {}), "sms_unavailable"],
])(
  "%s of the gateway becomes an error for the teacher, and the log names no secret",
  async (_, answer, code) => {
    const log = vi.spyOn(console, "error").mockImplementation(() => {});
    const { url } = await startGateway(answer);
    const failure = await sendSmsThrough(
      url,
      code === "sms_unavailable" ? 500 : 60_000,
    )(sms).catch((error) => error);
    const logged = log.mock.calls.join("\n");
    log.mockRestore();
    expect(failure).toMatchObject({ name: "CallError", code });
    expect(logged).toContain("SMS gateway");
    expect(logged).not.toMatch(/secret|9121234567|12345/);
  },
);
