import { expect, test, vi } from "vitest";
import { DONE, openAnswer, piece, startProvider } from "../testing/provider";
import { writeTextThrough } from "./write-text";

const bytes = new TextEncoder().encode(piece("مهر"));

test.each([
  ["an ordinary answer", () => new Response(piece("سلام ") + piece("خانم معلم") + DONE), "سلام خانم معلم"],
  [
    "lines that keep the connection alive, an empty beginning and an end with figures",
    () =>
      new Response(
        `: wait\r\n\r\ndata: {"choices":[{"delta":{"role":"assistant","content":null}}]}\r\n\r\n${piece("آب")}data: {"choices":[],"usage":{}}\n\n${DONE}`,
      ),
    "آب",
  ],
  [
    "a letter that is cut in two on its way",
    () => openAnswer(bytes.slice(0, -20), bytes.slice(-20), DONE),
    "مهر",
  ],
  ["an end without a mark", () => new Response(piece("آب").trim()), "آب"],
  ["a connection that stays open after the end", () => openAnswer(piece("آب"), DONE), "آب"],
])("%s is read whole", async (_, answer, text) => {
  const provider = await startProvider();
  provider.answer = answer;
  expect(await writeTextThrough(provider.settings)("بنویس", 300)).toBe(text);
});

test("the provider is given the prompt, the length and its key", async () => {
  const provider = await startProvider();
  await writeTextThrough(provider.settings)("بنویس", 300);
  expect(provider.asked).toEqual([
    { model: "small", messages: [{ role: "user", content: "بنویس" }], max_tokens: 300, stream: true },
  ]);
  expect(provider.keys).toEqual(["Bearer secret-key"]);
});

test("what is written when the time is over is the answer", async () => {
  const provider = await startProvider();
  provider.answer = () => openAnswer(piece("[1, 2"));
  expect(await writeTextThrough({ ...provider.settings, patience: 2000 })("بنویس", 300)).toBe("[1, 2");
});

const said = (text: string, status: number) => () => new Response(text, { status });

test.each([
  ["a wrong key", said("secret-key is wrong", 401), "provider_auth_error"],
  ["a forbidden model", said("secret-key", 403), "provider_auth_error"],
  ["too many requests", said("راز", 429), "provider_rate_limited"],
  ["a failure that repeats the prompt", said("راز", 500), "provider_unavailable"],
  ["a redirect", () => Response.redirect("http://127.0.0.1:1/"), "provider_unavailable"],
  ["an unreadable line", () => new Response(`${piece("آ")}data: {راز\n\n`), "provider_unavailable"],
  [
    "an error in the stream",
    () => new Response(`${piece("آ")}data: {"error":"راز"}\n\n`),
    "provider_unavailable",
  ],
  ["an empty answer", () => new Response(DONE), "provider_unavailable"],
  ["silence", () => new Promise<Response>(() => {}), "provider_unavailable"],
])("%s is refused, and neither prompt nor key gets into the log", async (name, answer, code) => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const provider = await startProvider();
  provider.answer = answer;
  const patience = name === "silence" ? 500 : 60_000;
  const failure = await writeTextThrough({ ...provider.settings, patience })("راز", 300).catch(
    (error) => error,
  );
  const logged = log.mock.calls.join("\n");
  log.mockRestore();
  expect(failure).toMatchObject({ name: "CallError", code });
  expect(logged).toContain("AI provider");
  if (name !== "silence") expect(logged.split("\n")).toHaveLength(1);
  expect(logged).not.toMatch(/secret|راز/);
});

test("a provider that isn't there is a failure of the network", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const provider = await startProvider();
  const write = writeTextThrough({ ...provider.settings, url: "http://127.0.0.1:1/" });
  await expect(write("بنویس", 300)).rejects.toMatchObject({ code: "network_error", status: 503 });
  log.mockRestore();
});
