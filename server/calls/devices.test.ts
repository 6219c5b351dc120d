import { expect, test } from "vitest";
import { z } from "zod";
import { startTestServer } from "../testing/test-server";

const MINUTE = 60_000;
const PHONE = "09121234567";

/** A teacher's phone and tablet, and the phone of another teacher. */
async function startWithDevices() {
  const server = await startTestServer();
  const [phone, tablet] = [await server.register(), await server.register()];
  const stranger = await server.register();
  await server.signIn(stranger.token, "09351234567");
  await server.signIn(phone.token, PHONE);
  server.advance(2 * MINUTE);
  await server.signIn(tablet.token, PHONE);
  return { server, phone, tablet, stranger };
}

test("a device gets an unguessable token that the server itself doesn't keep", async () => {
  const server = await startTestServer();
  const first = await server.register();
  const second = await server.register();
  expect(Buffer.from(first.token, "base64url")).toHaveLength(32);
  expect(second.token).not.toBe(first.token);
  expect(second.deviceId).not.toBe(first.deviceId);
  const rows = await server.database.select(z.record(z.string(), z.unknown()), "SELECT * FROM devices");
  expect(JSON.stringify(rows)).not.toContain(first.token);
});

test.each([
  ["no token", {}],
  ["an unknown token", { token: "unknown" }],
  ["an empty token", { headers: { Authorization: "Bearer " } }],
  ["another kind of credentials", { headers: { Authorization: "Basic bmFtZTpwYXNz" } }],
])("%s is refused by every call that needs one", async (_, credentials) => {
  const server = await startTestServer();
  const calls = [
    ["POST", "/account/teacher-name"],
    ["POST", "/auth/otp/request"],
    ["POST", "/auth/otp/verify"],
    ["GET", "/devices"],
    ["POST", "/devices/revoke"],
    ["GET", "/messages"],
    ["POST", "/messages/read"],
  ] as const;
  for (const [method, path] of calls)
    expect(await server.call(method, path, credentials), path).toMatchObject({
      status: 401,
      answer: { error: { code: "unauthorized" } },
    });
});

test.each([
  ["an unknown platform", { platform: "toaster", appVersion: "1" }],
  ["no version", { platform: "web" }],
  ["a name that is no text", { platform: "web", appVersion: "1", teacherName: 7 }],
])("a registration with %s is refused by name", async (_, body) => {
  const server = await startTestServer();
  const { status, answer } = await server.call("POST", "/device/register", { body });
  expect([status, answer.error.code]).toEqual([400, "invalid_body"]);
});

test("the account keeps its teacher's name", async () => {
  const server = await startTestServer();
  const body = { platform: "android", appVersion: "1.7.10", teacherName: " مریم رضایی " };
  const { token } = (await server.call("POST", "/device/register", { body })).answer;
  const names = async () =>
    (
      await server.database.select(
        z.object({ teacher_name: z.string() }),
        "SELECT teacher_name FROM accounts",
      )
    ).map((row) => row.teacher_name);
  expect(await names()).toEqual(["مریم رضایی"]);
  await server.call("POST", "/account/teacher-name", { token, body: { teacherName: "مریم کریمی" } });
  expect(await names()).toEqual(["مریم کریمی"]);
});

test("lists the devices of the caller's account, its own first, with when they were last seen", async () => {
  const { server, phone, tablet } = await startWithDevices();
  server.advance(8 * 60_000);
  expect((await server.call("GET", "/devices", { token: phone.token })).answer).toEqual({
    limit: 3,
    devices: [
      { id: phone.deviceId, platform: "web", isCurrent: true, lastSeenAt: "2026-10-10T04:40:00.000Z" },
      { id: tablet.deviceId, platform: "web", isCurrent: false, lastSeenAt: "2026-10-10T04:30:00.000Z" },
    ],
  });
});

test("one device signs the other out, itself only to log out, and never a stranger's", async () => {
  const { server, phone, tablet, stranger } = await startWithDevices();
  const revoke = async (token: string, deviceId: string, logout?: boolean) => {
    const { status, answer } = await server.call("POST", "/devices/revoke", {
      token,
      body: { deviceId, logout },
    });
    return answer.error?.code ?? status;
  };

  expect(await revoke(phone.token, stranger.deviceId)).toBe("device_not_found");
  expect(await revoke(phone.token, "no such id")).toBe("device_not_found");
  expect(await revoke(phone.token, phone.deviceId)).toBe("cannot_revoke_current");
  expect(await revoke(phone.token, tablet.deviceId)).toBe(200);
  expect(await revoke(tablet.token, phone.deviceId)).toBe("unauthorized");
  // Its answer was lost, so the call comes again.
  expect(await revoke(phone.token, tablet.deviceId)).toBe(200);
  expect(await revoke(phone.token, phone.deviceId, true)).toBe(200);
  expect(await revoke(phone.token, phone.deviceId, true)).toBe("unauthorized");
  expect((await server.call("GET", "/devices", { token: stranger.token })).status).toBe(200);
});
