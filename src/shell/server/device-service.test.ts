import { beforeEach, expect, onTestFinished, test } from "vitest";
import { db } from "@/store/core/db";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { until } from "@/testing/until";
import { deviceService } from "./device-service";

freshDatabase();
const settings = repositories.appSettings;
let server: ReturnType<typeof installServer>;
beforeEach(() => {
  server = installServer();
});

test("callers at the same moment share one registration", async () => {
  await repositories.teacher.create({ fullName: " مریم نادری " });
  const tokens = await Promise.all([deviceService.ensureRegistered(), deviceService.ensureRegistered()]);
  expect(tokens).toEqual(["token-1", "token-1"]);
  expect(await deviceService.ensureRegistered()).toBe("token-1");
  expect(server.bodiesOf("POST /device/register")).toEqual([
    { platform: "web", appVersion: "1.0.0", teacherName: "مریم نادری" },
  ]);
  expect(await settings.getSettings()).toMatchObject({ deviceId: "device-1", deviceToken: "token-1" });
});

test("while another tab registers, this one waits for its token", async () => {
  const { id } = await settings.ensureSettings();
  const frame = document.body.appendChild(document.createElement("iframe"));
  onTestFinished(() => frame.remove());
  let token: Promise<string | null> | undefined;
  await frame.contentWindow?.navigator.locks.request("dorvik-registration", async () => {
    token = deviceService.ensureRegistered();
    await until(async () => expect((await navigator.locks.query()).pending).toHaveLength(1));
    await settings.update({ id, deviceToken: "of the other tab" });
  });
  expect(await token).toBe("of the other tab");
  expect(server.calls).toEqual([]);
});

test.each([
  ["a refusal", () => Response.json({ error: { code: "internal_error" } }, { status: 500 })],
  ["no network", () => Promise.reject(new TypeError("Failed to fetch"))],
  ["an answer without a token", () => ({ deviceId: "device-1" })],
])("after %s the next call tries again", async (_, failure) => {
  server.answer("POST /device/register", failure);
  expect(await deviceService.ensureRegistered()).toBeNull();
  expect(await settings.getSettings()).not.toHaveProperty("deviceId");
  server.answer("POST /device/register", () => ({ deviceId: "device-2", token: "token-2" }));
  expect(await deviceService.ensureRegistered()).toBe("token-2");
});

test("the stored name is sent once, a name that was just saved each time", async () => {
  await settings.ensureSettings();
  await repositories.teacher.create({ fullName: "  " });
  await deviceService.backfillTeacherNameOnce();
  expect(server.calls).toEqual([]);

  await repositories.teacher.create({ fullName: "مریم نادری" });
  server.refuse("POST /account/teacher-name", 500, { code: "internal_error" });
  await deviceService.backfillTeacherNameOnce();
  server.answer("POST /account/teacher-name", () => ({}));
  await deviceService.backfillTeacherNameOnce();
  await deviceService.backfillTeacherNameOnce();
  await deviceService.syncTeacherName("مریم رضایی");
  expect(server.bodiesOf("POST /account/teacher-name")).toEqual([
    { teacherName: "مریم نادری" },
    { teacherName: "مریم نادری" },
    { teacherName: "مریم رضایی" },
  ]);
  expect(server.calls.at(-1)?.token).toBe("token-1");
});

test("a language-model key of an earlier version is dropped", async () => {
  const { id } = await settings.ensureSettings();
  await deviceService.clearLegacyAiCredentials();
  expect(await settings.getSettings()).toMatchObject({ version: 1 });
  await db.appSettings.update(id, { aiApiKey: "secret", aiProvider: "x" } as object);
  await deviceService.clearLegacyAiCredentials();
  const stored = await settings.getSettings();
  expect(Object.keys(stored ?? {}).filter((field) => /^ai(ApiKey|Provider)$/.test(field))).toEqual([]);
});
