import { beforeEach, expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import { forgetKeptData } from "@/store/core/live-query-store";
import type { Subject } from "@/store/core/records";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { useLiveQuery } from "./use-live-query";

freshDatabase();

const subject = (id: string, name: string) => ({ id, name, grade: 5 }) as Subject;

/** The read of a grade whose gate is closed waits, as on a slow phone. */
const gates = new Map<number, Promise<void>>();
beforeEach(() => gates.clear());

function closeGate(grade: number): () => void {
  let open = () => {};
  gates.set(grade, new Promise((resolve) => (open = resolve)));
  return () => open();
}

async function namesOf(grade: number): Promise<string[] | undefined> {
  await gates.get(grade);
  if (grade < 0) throw new Error("disk");
  const rows = await db.subjects.where("grade").equals(grade).toArray();
  return rows.length ? rows.map(({ name }) => name) : undefined;
}

function Names({ grade }: { grade: number }) {
  const { data, isLoading, error } = useLiveQuery(namesOf, [grade], { errorMessage: "خوانده نشد" });
  return <p>{[data ?? "هیچ", isLoading && "…", error].filter(Boolean).join(" ")}</p>;
}

const shown = () => page.getByRole("paragraph");

test("a screen follows what is written, and keeps its data while others are being read", async () => {
  await db.subjects.bulkAdd([subject("1", "فارسی"), { ...subject("2", "علوم"), grade: 6 }]);
  const { rerender } = render(<Names grade={5} />);
  await expect.element(shown()).toHaveTextContent(/^فارسی$/);
  await db.subjects.update("1", { name: "ریاضی" });
  await expect.element(shown()).toHaveTextContent(/^ریاضی$/);

  const answerLate = closeGate(6);
  rerender(<Names grade={6} />);
  await expect.element(shown()).toHaveTextContent(/^ریاضی …$/);
  rerender(<Names grade={7} />);
  await expect.element(shown()).toHaveTextContent(/^هیچ$/);
  answerLate();
  await db.subjects.add({ ...subject("3", "هنر"), grade: 7 });
  await expect.element(shown()).toHaveTextContent(/^هنر$/);
});

test("a failed read leaves its error in place of the data, and nothing for those that come next", async () => {
  await db.subjects.add(subject("1", "فارسی"));
  const { rerender } = render(<Names grade={5} />);
  await expect.element(shown()).toHaveTextContent(/^فارسی$/);
  rerender(<Names grade={-1} />);
  await expect.element(shown()).toHaveTextContent(/^هیچ خوانده نشد$/);
  const answer = closeGate(5);
  rerender(<Names grade={5} />);
  await expect.element(shown()).toHaveTextContent(/^هیچ …$/);
  answer();
  await expect.element(shown()).toHaveTextContent(/^فارسی$/);
});

function KeptNames({ grade }: { grade: number }) {
  const { data, error } = useLiveQuery(namesOf, [grade], { errorMessage: "خوانده نشد", keepAliveMs: 60_000 });
  return <p>{data ?? error ?? "هیچ"}</p>;
}

test("the next screen starts with kept data that still follow what is written, and reads a failure anew", async () => {
  onTestFinished(forgetKeptData);
  await db.subjects.add(subject("1", "فارسی"));
  const { rerender } = render(<KeptNames key="home" grade={5} />);
  await expect.element(shown()).toHaveTextContent(/^فارسی$/);
  rerender(null);
  await db.subjects.update("1", { name: "ریاضی" });
  rerender(<KeptNames key="lessons" grade={5} />);
  expect(shown().element().textContent).not.toBe("هیچ");
  await expect.element(shown()).toHaveTextContent(/^ریاضی$/);

  gates.set(6, Promise.reject(new Error("disk")));
  rerender(<KeptNames key="home" grade={6} />);
  await expect.element(shown()).toHaveTextContent(/^خوانده نشد$/);
  gates.clear();
  await db.subjects.add({ ...subject("2", "علوم"), grade: 6 });
  rerender(<KeptNames key="lessons" grade={6} />);
  await expect.element(shown()).toHaveTextContent(/^علوم$/);
});
