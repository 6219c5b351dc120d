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
