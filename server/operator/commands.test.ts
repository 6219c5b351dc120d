import { expect, test } from "vitest";
import { operate } from "../testing/operate";
import { startTestServer } from "../testing/test-server";
import { readCommand } from "./commands";

const DAY = 24 * 60 * 60 * 1000;

type Server = Awaited<ReturnType<typeof startTestServer>>;

async function inbox(server: Server, token: string) {
  const { messages } = (await server.call("GET", "/messages", { token })).answer;
  return messages as { id: string; title: string; isSupportReply: boolean; readAt: string | null }[];
}

const unread = async (server: Server, token: string) =>
  (await inbox(server, token)).filter(({ readAt }) => readAt === null).map(({ title }) => title);

test("a published message reaches every teacher, newest first, and is read by each alone", async () => {
  const server = await startTestServer();
  const [first, second] = [await server.register(), await server.register()];
  await operate(server, "message", "--title", "خبر", "--body", "یک\nدو");
  await operate(server, "message", "--title", "هشدار", "--body", "سرور فردا خاموش است", "--warning");
  expect((await server.call("GET", "/messages", { token: first.token })).answer.messages).toEqual([
    expect.objectContaining({ title: "هشدار", severity: "warning", isSupportReply: false, readAt: null }),
    expect.objectContaining({ title: "خبر", severity: "info", body: "یک\nدو", id: expect.any(String) }),
  ]);

  const id = (await inbox(server, first.token))[0]?.id;
  const read = (body: object) => server.call("POST", "/messages/read", { token: first.token, body });
  expect((await read({ id })).status).toBe(200);
  const readAt = new Date(server.now()).toISOString();
  server.advance(DAY);
  expect((await read({ id })).status).toBe(200);
  expect((await read({})).status).toBe(200);
  expect(await inbox(server, first.token)).toMatchObject([
    { readAt },
    { readAt: new Date(server.now()).toISOString() },
  ]);
  expect(await unread(server, second.token)).toEqual(["هشدار", "خبر"]);
});

test("marking all as read spares a message that the teacher can't have seen", async () => {
  const server = await startTestServer();
  const { token } = await server.register();
  await operate(server, "message", "--title", "old", "--body", "-");
  await inbox(server, token);
  await operate(server, "message", "--title", "new", "--body", "-");
  await server.call("POST", "/messages/read", { token, body: {} });
  expect(await unread(server, token)).toEqual(["new"]);
});

test("a new teacher isn't greeted with the notices of past years", async () => {
  const server = await startTestServer();
  await operate(server, "message", "--title", "old", "--body", "-");
  server.advance(20 * DAY);
  await operate(server, "message", "--title", "recent", "--body", "-");
  server.advance(20 * DAY);
  const { token } = await server.register();
  expect(await unread(server, token)).toEqual(["recent"]);
});

test("an answer to feedback reaches its sender only, also after signing in to an older account", async () => {
  const server = await startTestServer();
  const [old, teacher, stranger] = [
    await server.register(),
    await server.register(),
    await server.register(),
  ];
  await server.signIn(old.token, "09121234567");
  const body = { kind: "question", message: "چطور کلاس بسازم؟", context: "/settings" };
  await server.call("POST", "/feedback", { token: teacher.token, body });
  await operate(server, "message", "--title", "پاسخ", "--body", "از تنظیمات", "--reply-to", "1");

  const [reply] = await inbox(server, teacher.token);
  expect(reply).toMatchObject({ title: "پاسخ", isSupportReply: true });
  expect(await inbox(server, stranger.token)).toEqual([]);
  const read = (token: string) => server.call("POST", "/messages/read", { token, body: { id: reply?.id } });
  expect(await read(stranger.token)).toMatchObject({
    status: 404,
    answer: { error: { code: "message_not_found" } },
  });
  await read(teacher.token);
  server.advance(60_000);
  expect(await server.signIn(teacher.token, "09121234567")).toMatchObject({ action: "recovered" });
  expect(await inbox(server, teacher.token)).toMatchObject([{ title: "پاسخ", readAt: expect.any(String) }]);
  expect(await inbox(server, old.token)).toHaveLength(1);
});

test("the version published last counts, and before the first there is none", async () => {
  const server = await startTestServer();
  const version = async () => (await server.call("GET", "/app/version")).answer;
  expect(await version()).toEqual({
    latest: null,
    minSupported: null,
    versionName: null,
    releaseNotes: null,
    downloadUrl: null,
  });
  await operate(server, "version", "--build", "410", "--name", "1.8.0");
  const options = ["--min-supported", "38", "--download-url", "https://example.org/app"];
  const changes = ["--change", "✨ تقویم تازه", "--change", "• 🐛 رفع اشکال"];
  await operate(server, "version", "--build", "41", "--name", "1.8.0", ...options, ...changes);
  expect(await version()).toEqual({
    latest: 41,
    minSupported: 38,
    versionName: "1.8.0",
    releaseNotes: "- ✨ تقویم تازه\n• 🐛 رفع اشکال",
    downloadUrl: "https://example.org/app",
  });
});

test("shows feedback and crash reports, the newest at the end and without control characters", async () => {
  const server = await startTestServer();
  expect(await operate(server, "feedback")).toContain("no feedback");
  for (const message of ["اولی", "دومی", "سومی\u001b[2J"])
    await server.call("POST", "/feedback", { body: { kind: "bug", message, context: "/home" } });
  const shown = await operate(server, "feedback", "--last", "2");
  expect(shown).toMatch(/^2 · .* · bug · \/home[^\n]*\nدومی\n\n3 · [^\n]*\nسومی\[2J$/);

  const report = {
    kind: "render",
    name: "TypeError",
    message: "x is null",
    stack: "at a\nat b",
    versionCode: 40,
  };
  await server.call("POST", "/crash", { body: { reports: [report] } });
  expect(await operate(server, "crashes")).toMatch(/ \(40\)\nTypeError: x is null\nat a\nat b$/);
});

test.each([
  ["an unknown command", ["publish"], /no command "publish"/],
  ["an unknown option", ["message", "--text", "a"], /--text/],
  ["a message without its text", ["message", "--title", "a"], /--body is missing/],
  [
    "a version that isn't a number",
    ["version", "--build", "1.8", "--name", "a"],
    /--build must be a whole number/,
  ],
  [
    "a limit above the version",
    ["version", "--build", "1", "--name", "a", "--min-supported", "2"],
    /no version at all/,
  ],
  [
    "an address that would run as a script",
    ["version", "--build", "1", "--name", "a", "--download-url", "javascript:alert(1)"],
    /--download-url/,
  ],
])("%s is refused before anything is done", (_, args, message) => {
  expect(() => readCommand(args)).toThrow(message);
});

test("nobody can be answered whose feedback isn't there or came without a token", async () => {
  const server = await startTestServer();
  await server.call("POST", "/feedback", { body: { message: "سلام" } });
  const reply = (to: string) => operate(server, "message", "--title", "a", "--body", "b", "--reply-to", to);
  await expect(reply("1")).rejects.toThrow("wasn't registered");
  await expect(reply("2")).rejects.toThrow("no feedback 2");
});
