import { beforeEach, expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { asThisDevice } from "./as-this-device";
import { backendRequest } from "./backend-request";
import { deviceService } from "./device-service";

freshDatabase();
let server: ReturnType<typeof installServer>;
beforeEach(() => {
  server = installServer();
  server.answer("GET /devices", ({ token }) =>
    token === "token-1" ? {} : Response.json({ error: { code: "unauthorized" } }, { status: 401 }),
  );
});

async function storeDevice(fields: { deviceToken: string; phone?: string }) {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, deviceId: "device-0", ...fields });
}

const call = () =>
  asThisDevice("forgotten", (token) => backendRequest({ method: "GET", path: "/devices", token }));
const asked = () => server.calls.map(({ path, token }) => [path, token]);

test("a device that the server has forgotten registers anew, once for all its calls", async () => {
  await storeDevice({ deviceToken: "forgotten" });
  await Promise.all([call(), call()]);
  expect(await deviceService.getToken()).toBe("token-1");
  expect(asked().sort()).toEqual([
    ["/device/register", undefined],
    ["/devices", "forgotten"],
    ["/devices", "forgotten"],
    ["/devices", "token-1"],
    ["/devices", "token-1"],
  ]);
});

test("a token that another tab has got meanwhile stays", async () => {
  await storeDevice({ deviceToken: "token-1" });
  await call();
  expect(asked()).toEqual([
    ["/devices", "forgotten"],
    ["/devices", "token-1"],
  ]);
});

test.each([
  ["the sign-out of a bound device", { phone: "09120000000" }, "forgotten"],
  ["a failed registration", {}, null],
])("after %s the refusal stands", async (_, fields, stored) => {
  await storeDevice({ deviceToken: "forgotten", ...fields });
  server.refuse("POST /device/register", 500, { code: "internal_error" });
  await expect(call()).rejects.toMatchObject({ code: "unauthorized" });
  expect(await deviceService.getToken()).toBe(stored);
});
