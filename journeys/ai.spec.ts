import type { JSHandle } from "@playwright/test";
import { expect, test } from "./journey";
import { buildScript, openScript } from "./seeder";

type Services = typeof import("./ai-services");

/** As a feature does it: the student's own class, the prompt, the request, and the reply without strangers' names. */
const writeToParents = (services: JSHandle<Services>, studentId: string) =>
  services.evaluate(async (ai, id) => {
    const context = await ai.studentContext(id);
    if (!context) throw new Error("There is no such student.");
    const { student, classroomId, grade, names } = context;
    const { prompt } = ai.fitParentMessage({
      messageType: "behavior",
      audience: "parent",
      studentFirstName: student.firstName,
      grade,
      positiveCount: 3,
    });
    return ai.callAi(
      {
        kind: "parentMessage",
        prompt: await ai.withTeacherGender(prompt),
        requiresSensitiveData: true,
        classroomId,
      },
      (reply) => ai.shieldWithNames(ai.cleanPlainText(reply), names),
    );
  }, studentId);

test("a text about a student comes from the model only while the teacher allows it, and names nobody else", async ({
  page,
  context,
  model,
  seeder,
}) => {
  const studentId = await seeder.evaluate(async ({ seedClassroom, seedStudents }) => {
    const [student] = await seedStudents(await seedClassroom(), 1, { firstName: "پریسا" });
    return student?.id ?? "";
  });
  const services = await openScript<Services>(context, await buildScript("journeys/ai-services.ts"));
  const consent = page.getByRole("switch", { name: "استفاده هوش مصنوعی از اطلاعات حساس" });
  const write = () => writeToParents(services, studentId);

  await page.goto("/settings#privacy");
  await expect(consent).not.toBeChecked();
  expect(await write()).toEqual({ ok: false, error: "consent_required" });
  expect(model.prompts).toEqual([]);

  await consent.click();
  await expect(consent).toBeChecked();
  expect(await write()).toMatchObject({ ok: false, error: "service_unavailable" });
  model.says("متن پیام: پریسا جان این هفته مرتب بود. کامران هم کمک کرد. از همراهی شما سپاسگزارم.");
  expect(await write()).toEqual({
    ok: true,
    data: "پریسا جان این هفته مرتب بود. از همراهی شما سپاسگزارم.",
  });
  expect(model.prompts.at(-1)).toMatch(/^معلم: جنسیت نامعلوم.*«پریسا جان».*رفتار مثبت ثبت‌شده: 3 مورد/s);

  const asked = model.prompts.length;
  await consent.click();
  await expect(consent).not.toBeChecked();
  expect(await write()).toEqual({ ok: false, error: "consent_required" });
  expect(model.prompts).toHaveLength(asked);
});

test("the day's briefing costs one request, and a message to parents is corrected and kept", async ({
  page,
  context,
  model,
  seeder,
}) => {
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.clock.setFixedTime(new Date("2026-11-09T08:00:00+03:30"));
  await seeder.evaluate(async ({ seedClassroom, seedStudents, seedTimetable, seedAttendance }) => {
    const classroom = await seedClassroom({ grade: 5 });
    await seedTimetable(classroom);
    const students = await seedStudents(classroom, 1, { firstName: "پریسا", lastName: "نادری" });
    await seedAttendance(students, ["2026-11-08"], [students[0]?.id ?? ""]);
  });
  await page.goto("/settings#privacy");
  const consent = page.getByRole("switch", { name: "استفاده هوش مصنوعی از اطلاعات حساس" });
  await consent.click();
  await expect(consent).toBeChecked();

  model.says('{"greeting": "صبح بخیر {{name}}!", "points": ["ریاضی: با یک بازی شروع کن."]}');
  await page.goto("/home");
  const briefing = page.getByRole("button", { name: "خلاصه هوشمند امروز" });
  await briefing.click();
  await expect(page.getByText("ریاضی: با یک بازی شروع کن.")).toBeVisible();
  await page.reload();
  await expect(briefing).toBeVisible();
  expect(model.prompts).toHaveLength(1);

  model.says("پریسا جان دیروز نبود. کامران هم نبود.");
  await page.getByRole("link", { name: "دستیار هوشمند" }).first().click();
  await page.getByRole("button", { name: /^پیام به والدین/ }).click();
  await page.getByRole("button", { name: /^پریسا نادری/ }).click();
  await page.getByRole("button", { name: /^غیبت/ }).click();
  const message = page.getByRole("textbox", { name: "متن پیام" });
  await expect(message).toHaveValue("پریسا جان دیروز نبود.");
  await message.fill("پریسا جان دیروز نبود. حالش خوب است؟");
  await page.getByRole("button", { name: "کپی برای ارسال" }).click();
  await expect(page.getByRole("button", { name: "کپی شد" })).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(
    "پریسا جان دیروز نبود. حالش خوب است؟",
  );
  expect(await seeder.evaluate(({ readTable }) => readTable("parentMessages"))).toMatchObject([
    { content: "پریسا جان دیروز نبود. حالش خوب است؟", messageType: "absence" },
  ]);
});
