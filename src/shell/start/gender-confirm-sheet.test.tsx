import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { slotArbiter } from "@/shell/slots/slot-arbiter";
import type { AppSettings, Teacher } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { GenderConfirmSheet } from "./gender-confirm-sheet";
import { genderQuestion } from "./gender-question";

freshDatabase();

const LOG_KEY = "dorvik.gender-confirm.asked";
const question = page.getByRole("dialog", { name: "خانم یا آقا؟" });

beforeEach(() => {
  fixClock("2026-11-09T08:00:00+03:30");
  localStorage.clear();
  slotArbiter.reportBlocking("accountChoice", "idle");
});

interface Case {
  teacher?: Partial<Teacher>;
  settings?: Partial<AppSettings>;
  log?: object;
  path?: string;
}

async function start({ teacher = {}, settings = {}, log, path = "/home" }: Case) {
  await repositories.teacher.create({ fullName: "مریم نادری", ...teacher });
  const { id } = await repositories.appSettings.create({});
  await repositories.appSettings.update({ id, onboardingCompleted: true, ...settings });
  if (log) localStorage.setItem(LOG_KEY, JSON.stringify(log));
  const { hook } = memoryLocation({ path });
  render(
    <Router hook={hook}>
      <GenderConfirmSheet />
    </Router>,
  );
}

test.each<[string, Case]>([
  ["a new teacher", {}],
  ["a man whom nobody has asked", { teacher: { sex: "male" } }],
  ["after two days on which she put it off", { log: { count: 2, lastDay: "2026-11-08" } }],
  ["after a damaged log", { log: { count: "2" } }],
])("is asked: %s", async (_, situation) => {
  await start(situation);
  await expect.element(question).toBeVisible();
  expect(JSON.parse(localStorage.getItem(LOG_KEY) ?? "")).toEqual({
    count: situation.log && "lastDay" in situation.log ? 3 : 1,
    lastDay: "2026-11-09",
  });
});

test.each<[string, Case]>([
  ["a woman", { teacher: { sex: "female" } }],
  ["a man who has confirmed it", { teacher: { sex: "male", sexConfirmed: true } }],
  ["twice a day", { log: { count: 1, lastDay: "2026-11-09" } }],
  ["on a fourth day", { log: { count: 3, lastDay: "2026-11-08" } }],
  ["during the first run", { path: "/onboarding/teacher" }],
  ["before the first run has ended", { settings: { onboardingCompleted: false } }],
  ["while nothing can be stored", { settings: { syncWithdrawn: true } }],
])("is not asked: %s", async (_, situation) => {
  await start(situation);
  await until(() => expect(genderQuestion.getSnapshot().isLoading).toBe(false));
  await until(() => expect(slotArbiter.getState().blocking.genderConfirm).toBe("idle"));
  await expect.element(question).not.toBeInTheDocument();
});

test("the answer is stored, and the question doesn't come back", async () => {
  await start({});
  await page.getByRole("button", { name: "آقا" }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(await repositories.teacher.getCurrent()).toMatchObject({ sex: "male", sexConfirmed: true });
});
