import { beforeEach, expect, test, vi } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom, seedSubjects } from "@/testing/seed";
import { until } from "@/testing/until";
import { useCreateHomework } from "./use-create-homework";

freshDatabase();

let form: ReturnType<typeof useCreateHomework>;
beforeEach(() => {
  render(<Form />);
});

function Form() {
  form = useCreateHomework();
  return null;
}

const input = { subjectId: "gone", title: "صفحه ۱۲", description: "" };

test("gives back the stored homework with its subject's name and colour", async () => {
  const classroom = await seedClassroom();
  const [subject] = await seedSubjects(classroom.grade);
  const onCreated = vi.fn();
  await form.create({ ...input, subjectId: subject?.id ?? "" }, onCreated);
  await form.create(input, onCreated);

  const stored = await repositories.homework.getByClassroomId(classroom.id);
  expect(stored).toHaveLength(2);
  const [known, unknown] = onCreated.mock.calls.map(([homework]) => homework);
  expect(known).toMatchObject({ subjectName: subject?.name, subjectColor: subject?.color });
  expect(unknown).toMatchObject({ subjectName: "درس نامشخص", subjectColor: "#6366F1" });
  expect(form).toMatchObject({ isSubmitting: false, error: undefined });
});

test.each([
  ["without an active classroom", () => {}, "کلاس فعال یافت نشد"],
  ["when the subjects can't be read", breakSubjects, "خطا در ثبت تکلیف"],
])("%s nothing is stored and the reason is told", async (_, prepare, message) => {
  if (prepare === breakSubjects) await seedClassroom();
  prepare();
  const onCreated = vi.fn();
  await form.create(input, onCreated);

  await until(() => expect(form.error).toBe(message));
  expect(onCreated).not.toHaveBeenCalled();
  expect(await repositories.homework.getAll()).toEqual([]);
});

function breakSubjects() {
  vi.spyOn(repositories.subject, "getAll").mockRejectedValueOnce(new Error("Database has been closed"));
}
