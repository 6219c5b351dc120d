import { beforeEach, expect, test, vi } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { breakBrowserStorage } from "@/testing/fake-browser";
import { installServer } from "@/testing/fake-server";
import { crashReportService, installGlobalCrashHandlers } from "./crash-report-service";
import { APP_VERSION, APP_VERSION_CODE } from "./installed-version";

freshDatabase();
beforeEach(() => localStorage.clear());

const readQueue = () => JSON.parse(localStorage.getItem("crash_queue") ?? "[]");
const messages = (reports: { message: string }[]) => reports.map(({ message }) => message).join(" ");
function captureMany(from: number, to: number) {
  for (let number = from; number <= to; number++) crashReportService.capture(new Error(`e${number}`));
}

test("what escapes every screen is kept, without what names anybody", () => {
  // An event of the window itself would count as a failure of this test.
  const hearing = new EventTarget();
  const listen = vi.spyOn(window, "addEventListener").mockImplementation((type, listener) => {
    hearing.addEventListener(type, listener);
  });
  installGlobalCrashHandlers();
  listen.mockRestore();

  const error = new TypeError("نمره‌ی «علی رضایی» خوانده نشد");
  error.stack = `${error}\n  at save (https://x/a.js?t=secret:3:4)\n  from علی\n  at run (https://x/b.js:1:2)`;
  hearing.dispatchEvent(new ErrorEvent("error", { error }));
  hearing.dispatchEvent(new ErrorEvent("error", { message: "Script error." }));
  hearing.dispatchEvent(
    new PromiseRejectionEvent("unhandledrejection", { promise: Promise.resolve(), reason: "gone" }),
  );

  const [first, ...others] = readQueue();
  expect(first).toEqual({
    name: "TypeError",
    message: "نمره‌ی […] خوانده نشد",
    stack: "at save (https://x/a.js)\nat run (https://x/b.js:1:2)",
    context: location.pathname.slice(0, 120),
    kind: "unhandled",
    occurredAt: expect.stringMatching(/Z$/),
  });
  expect(others).toMatchObject([
    { name: "Error", message: "Script error.", kind: "unhandled" },
    { name: "Error", message: "gone", kind: "rejection" },
  ]);
});

test("a name doesn't slip out of the text that a parser quotes", () => {
  const parse = () => JSON.parse('["علی",x]');
  expect(parse).toThrow(/علی/);
  try {
    parse();
  } catch (error) {
    crashReportService.capture(error);
  }
  expect(messages(readQueue())).not.toContain("علی");
});

test("the newest twenty wait, ten of them travel at a time, and later ones stay behind", async () => {
  captureMany(1, 25);
  expect(messages(readQueue())).toBe(
    "e6 e7 e8 e9 e10 e11 e12 e13 e14 e15 e16 e17 e18 e19 e20 e21 e22 e23 e24 e25",
  );

  const server = installServer();
  server.answer("POST /crash", () => {
    captureMany(26, 30);
    return {};
  });
  await Promise.all([crashReportService.flush(), crashReportService.flush()]);
  const [{ reports }, ...more] = server.bodiesOf("POST /crash");
  expect(more).toEqual([]);
  expect(messages(reports)).toBe("e6 e7 e8 e9 e10 e11 e12 e13 e14 e15");
  expect(reports[0]).toMatchObject({
    deviceId: null,
    platform: "web",
    appVersion: APP_VERSION,
    versionCode: APP_VERSION_CODE,
  });
  expect(messages(readQueue())).toBe("e16 e17 e18 e19 e20 e21 e22 e23 e24 e25 e26 e27 e28 e29 e30");
});

test("a failed sending loses nothing, and a device that was signed out sends as a stranger", async () => {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, deviceId: "device-1", deviceToken: "revoked" });
  captureMany(1, 1);
  const server = installServer();
  server.refuse("POST /crash", 500, { code: "internal_error" });
  await crashReportService.flush();
  expect(messages(readQueue())).toBe("e1");

  server.answer("POST /crash", ({ token }) =>
    token ? Response.json({ error: { code: "unauthorized" } }, { status: 401 }) : {},
  );
  await crashReportService.flush();
  expect(server.calls.map(({ token }) => token)).toEqual(["revoked", "revoked", undefined]);
  expect(localStorage.getItem("crash_queue")).toBeNull();
});

test.each(["blocked", "full"] as const)(
  "with a browser storage that is %s nothing gets worse",
  async (how) => {
    breakBrowserStorage(how);
    expect(() => crashReportService.capture(new Error("no"))).not.toThrow();
    await crashReportService.flush();
  },
);
