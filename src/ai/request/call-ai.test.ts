import { beforeEach, expect, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { setOnline } from "@/testing/fake-browser";
import { installServer } from "@/testing/fake-server";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { type AiRequest, callAi } from "./call-ai";
import { getRemainingCallsToday } from "./daily-calls";
import { studentContext } from "./student-context";

freshDatabase();
let server: ReturnType<typeof installServer>;
beforeEach(() => {
  localStorage.clear();
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  fixClock("2026-11-09T08:00:00+03:30");
  server = installServer();
  answer("متن تازه");
});

const answer = (text: string) => server.answer("POST /ai/generate", () => ({ text }));
const sent = () => server.bodiesOf("POST /ai/generate");
const ask = (request: Partial<AiRequest> = {}) =>
  callAi({ kind: "homework", prompt: "بنویس", ...request }, (reply) => reply);
const archived = { archivedAt: "2026-07-01T00:00:00.000Z" };

test("a text comes back through the caller's reader, and counts", async () => {
  expect(await callAi({ kind: "homework", prompt: "بنویس" }, (reply) => reply.length)).toEqual({
    ok: true,
    data: 8,
  });
  expect(await ask({ maxTokens: 99 })).toEqual({ ok: true, data: "متن تازه" });
  const [first, second] = sent();
  expect(first).toEqual({
    prompt: "بنویس",
    maxTokens: 512,
    idempotencyKey: expect.stringMatching(/^[\w-]{21}$/),
  });
  expect(second.maxTokens).toBe(99);
  expect(second.idempotencyKey).not.toBe(first.idempotencyKey);
  expect(getRemainingCallsToday()).toBe(18);
});

test("what is refused on the device never reaches the server, and the first reason is told", async () => {
  const tooLong = "ا".repeat(2001);
  const named = { requiresSensitiveData: true };
  await seedClassroom();
  setOnline(false);
  expect(await ask(named)).toEqual({ ok: false, error: "consent_required" });
  expect(await ask({ ...named, prompt: tooLong })).toEqual({ ok: false, error: "prompt_too_long" });
  expect(await ask()).toEqual({ ok: false, error: "offline" });
  setOnline(true);

  const lastYear = await seedClassroom(archived);
  expect(await ask({ prompt: tooLong })).toEqual({ ok: false, error: "archived" });
  setReadOnlyMode(db.name, true);
  expect(await ask({ prompt: tooLong })).toEqual({ ok: false, error: "read_only" });
  setReadOnlyMode(db.name, false);

  await seedClassroom();
  expect(await ask({ classroomId: lastYear.id })).toEqual({ ok: false, error: "archived" });
  expect(server.calls).toEqual([]);
  expect(await ask({ prompt: "ا".repeat(2000) })).toMatchObject({ ok: true });
});

test("consent lets students' data go, and goes with the consent", async () => {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, aiSensitiveDataConsent: true });
  expect(await ask({ requiresSensitiveData: true })).toMatchObject({ ok: true });
  await repositories.appSettings.update({ id, aiSensitiveDataConsent: false });
  expect(await ask({ requiresSensitiveData: true })).toMatchObject({ error: "consent_required" });
  expect(sent()).toHaveLength(1);
});

test("after twenty answers the day is over, and the next one begins anew", async () => {
  localStorage.setItem("ai_daily_calls_date", "2026-11-09");
  localStorage.setItem("ai_daily_calls_count", "19");
  server.refuse("POST /ai/generate", 503, { code: "provider_unavailable" });
  await ask();
  expect(getRemainingCallsToday()).toBe(1);
  answer("");
  const unusable = () => {
    throw new Error("empty response");
  };
  expect(await callAi({ kind: "homework", prompt: "بنویس" }, unusable)).toEqual({
    ok: false,
    error: "parse_error",
  });
  expect(getRemainingCallsToday()).toBe(0);
  expect(await ask()).toEqual({ ok: false, error: "rate_limited" });
  localStorage.setItem("ai_daily_calls_count", "23");
  expect(getRemainingCallsToday()).toBe(0);
  fixClock("2026-11-10T00:00:01+03:30");
  expect(await ask()).toMatchObject({ ok: true });
  expect(getRemainingCallsToday()).toBe(19);
});

const thirty = "The user wants a short homework task";
test.each([
  ["thoughts before the answer", `<think>${"فکر"}</think> پاسخ`, false],
  ["a lone closing tag", "خب </THINK> پاسخ", false],
  ["thoughts in English", `${thirty} پس می‌نویسم`, false],
  ["thoughts in a fence", `\`\`\`text\n${thirty}\n\`\`\``, false],
  ["a few English words", "The user wants a short homework as", true],
  ["Persian with much English behind it", `متن ${thirty}`, true],
  ["JSON with English keys in a fence", `\`\`\`json\n{"greeting": "${thirty}"}\n\`\`\``, true],
])("%s", async (_, reply, isAnswer) => {
  answer(reply);
  expect(await ask()).toMatchObject(isAnswer ? { data: reply } : { error: "parse_error" });
});

test.each([
  ["quota_exceeded", 429, "quota_exceeded"],
  ["free_capacity_exhausted", 503, "capacity_exhausted"],
  ["provider_rate_limited", 503, "service_unavailable"],
  ["no_provider_configured", 503, "service_unavailable"],
  ["prompt_too_long", 413, "prompt_too_long"],
  ["internal_error", 500, "api_error"],
])("the server's %s", async (code, status, error) => {
  server.refuse("POST /ai/generate", status, { code, message: "why" });
  expect(await ask()).toEqual({ ok: false, error, message: "why" });
});

test("no answer, and no registration", async () => {
  server.answer("POST /ai/generate", () => "<html>");
  expect(await ask()).toMatchObject({ error: "service_unavailable" });
  server.answer("POST /ai/generate", () => Promise.reject(new TypeError("Failed to fetch")));
  expect(await ask()).toMatchObject({ error: "service_unavailable" });
  await db.appSettings.clear();
  server.disconnect();
  expect(await ask()).toEqual({ ok: false, error: "not_configured" });
});

test("a device that the server has forgotten registers anew and gets its text; one with a phone doesn't", async () => {
  const { id } = await repositories.appSettings.ensureSettings();
  await repositories.appSettings.update({ id, deviceToken: "forgotten" });
  server.answer("POST /ai/generate", ({ token }) =>
    token === "token-1"
      ? { text: "متن" }
      : Response.json({ error: { code: "unauthorized" } }, { status: 401 }),
  );
  expect(await ask()).toMatchObject({ data: "متن" });
  await repositories.appSettings.update({ id, deviceToken: "forgotten", phone: "09120000000" });
  expect(await ask()).toMatchObject({ ok: false, error: "not_configured" });
});

test("a database that can't be read is an error like any other", async () => {
  vi.spyOn(repositories.appSettings, "getSettings").mockRejectedValueOnce(new Error("The disk is broken"));
  expect(await ask()).toMatchObject({ ok: false, error: "api_error" });
});

test("a student of another classroom brings its grade and its names", async () => {
  const own = await seedClassroom({ grade: 3 });
  const [student] = await seedStudents(own, 1, { firstName: "کیان", lastName: "راد" });
  await seedStudents(own, 1, { firstName: "آوا", lastName: "مهر" });
  await seedStudents(await seedClassroom({ grade: 5 }), 3);
  const context = await studentContext(student?.id ?? "");
  expect(context).toMatchObject({ student, classroomId: own.id, grade: 3 });
  expect(context?.names.sort()).toEqual(["آوا", "راد", "مهر", "کیان"]);
  expect(await studentContext("gone")).toBeUndefined();
});
