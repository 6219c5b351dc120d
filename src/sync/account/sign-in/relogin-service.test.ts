import { expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { reloginService } from "./relogin-service";

freshDatabase();

async function signedOut() {
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({ phone: "09123456789", deviceId: "old", deviceToken: "old" });
  const server = installServer();
  server.answer("POST /auth/otp/request", ({ token, body }) =>
    token === "old"
      ? Response.json({ error: { code: "unauthorized" } }, { status: 401 })
      : { phone: body.phone, resendAfter: 60 },
  );
  return server;
}

test("a device that the server has forgotten registers anew once and gets its code", async () => {
  const server = await signedOut();
  expect(await reloginService.requestCode()).toMatchObject({ ok: true, data: { phone: "09123456789" } });
  expect(server.bodiesOf("POST /device/register")).toHaveLength(1);
  expect(await repositories.appSettings.getSettings()).toMatchObject({ deviceToken: "token-1" });
});

test("a registration that fails leaves the device what it was", async () => {
  const server = await signedOut();
  server.refuse("POST /device/register", 503, { code: "unavailable" });
  expect(await reloginService.requestCode()).toEqual({ ok: false, error: "offline" });
  expect(await repositories.appSettings.getSettings()).toMatchObject({ deviceId: "old", deviceToken: "old" });
});

test("without a number there is nothing to sign in with", async () => {
  expect(await reloginService.requestCode()).toEqual({ ok: false, error: "phone_missing" });
});
