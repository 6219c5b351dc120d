import { expect, test } from "vitest";
import { db } from "@/store/core/db";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { adoptActiveClassroom, getActiveClassroom, getActiveClassroomId } from "./active-classroom";
import { useActiveClassroom } from "./use-active-classroom";

freshDatabase();

function ActiveName() {
  const { classroom, isHydrated } = useActiveClassroom();
  return isHydrated ? (classroom?.name ?? "none") : "loading";
}

test("screens follow the classroom that becomes the active one", async () => {
  const { container } = render(<ActiveName />);
  await expect.element(container).toHaveTextContent("none");
  expect(await getActiveClassroomId()).toBeUndefined();

  await seedClassroom({ name: "امید" });
  const next = await seedClassroom({ name: "دانش", isActive: false });
  await expect.element(container).toHaveTextContent("امید");

  await adoptActiveClassroom(next.id);
  expect((await getActiveClassroom())?.name).toBe("دانش");
  expect((await db.classrooms.toArray()).filter((row) => row.isActive)).toMatchObject([{ id: next.id }]);
  await expect.element(container).toHaveTextContent("دانش");
});
