import { beforeEach, expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { authService } from "./auth-service";
import { deviceService } from "./device-service";

freshDatabase();
let server: ReturnType<typeof installServer>;
beforeEach(() => {
  server = installServer();
});

test("asking for a code registers the device, and the accepted code binds the phone", async () => {
  expect(await authService.verifyCode("09120000000", "12345")).toEqual({
    ok: false,
    error: "not_registered",
  });
  expect(server.calls).toEqual([]);

  expect(await authService.requestCode("09120000000")).toEqual({
    ok: true,
    data: { phone: "09120000000", resendAfter: 60 },
  });
  expect(await authService.connectedPhone()).toBeNull();
  await authService.verifyCode("09120000000", "12345");
  expect(await authService.connectedPhone()).toBe("09120000000");
  expect(server.calls.map(({ path, token }) => [path, token])).toEqual([
    ["/device/register", undefined],
    ["/auth/otp/request", "token-1"],
    ["/auth/otp/verify", "token-1"],
  ]);
});

test("whose answer to another number is lost belongs to nobody until she signs in again", async () => {
  await authService.requestCode("09120000000");
  await authService.verifyCode("09120000000", "12345");
  server.refuse("POST /auth/otp/verify", 400, { code: "otp_invalid" });
  await authService.verifyCode("09350000000", "54321");
  expect(await authService.connectedPhone()).toBe("09120000000");
  server.disconnect();
  await authService.verifyCode("9120000000", "12345");
  expect(await authService.connectedPhone()).toBe("09120000000");
  await authService.verifyCode("09350000000", "12345");
  expect(await authService.connectedPhone()).toBeNull();

  // The same code may still be typed once more. With the next page her records would begin to go there.
  expect(await deviceService.getToken()).toBe("token-1");
  await deviceService.leaveUnknownAccount();
  expect(await deviceService.getToken()).toBeNull();
});

test("a page that opens while another number's code is on its way leaves this device in the account", async () => {
  await authService.requestCode("09120000000");
  await authService.verifyCode("09120000000", "12345");
  let opened: Promise<void> | undefined;
  server.answer("POST /auth/otp/verify", ({ body }) => {
    opened = deviceService.leaveUnknownAccount();
    return { phone: body.phone, action: "bound", evictedDevices: 0 };
  });
  await authService.verifyCode("09350000000", "12345");
  await opened;
  expect([await authService.connectedPhone(), await deviceService.getToken()]).toEqual([
    "09350000000",
    "token-1",
  ]);
});

test("a device that the server has forgotten registers anew and gets its code", async () => {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, deviceToken: "forgotten" });
  server.answer("POST /auth/otp/request", ({ token, body }) =>
    token === "forgotten"
      ? Response.json({ error: { code: "unauthorized" } }, { status: 401 })
      : { phone: body.phone, resendAfter: 60 },
  );
  expect(await authService.requestCode("09120000000")).toMatchObject({ ok: true });
});

test("a device is signed out by its id, the own one only on purpose", async () => {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, deviceToken: "token-1" });
  expect(await authService.listDevices()).toMatchObject({ data: { limit: 3 } });
  expect(await authService.revokeDevice("device-2")).toEqual({ ok: true, data: true });
  await authService.revokeDeviceForLogout("device-1");
  expect(server.bodiesOf("POST /devices/revoke")).toEqual([
    { deviceId: "device-2" },
    { deviceId: "device-1", logout: true },
  ]);
});

test.each([
  [
    { code: "otp_invalid", attemptsRemaining: 2, retryAfter: "soon" },
    { error: "otp_invalid", attemptsRemaining: 2 },
  ],
  [
    { code: "resend_too_soon", retryAfter: 30 },
    { error: "resend_too_soon", retryAfter: 30 },
  ],
  [{ code: "unauthorized" }, { error: "not_registered" }],
  [
    { code: "account_frozen", message: "بسته است" },
    { error: "unknown", message: "بسته است" },
  ],
])("the refusal %j becomes %j", async (refusal, expected) => {
  server.refuse("POST /auth/otp/request", 400, refusal);
  expect(await authService.requestCode("0912")).toEqual({ ok: false, message: "HTTP 400", ...expected });
});

test("without a network the answer is offline", async () => {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, deviceToken: "token-1" });
  server.disconnect();
  expect(await authService.verifyCode("0912", "12345")).toMatchObject({ ok: false, error: "offline" });
});
