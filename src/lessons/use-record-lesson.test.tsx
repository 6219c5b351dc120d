import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { db } from "@/store/core/db";
import { setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { useRecordLesson } from "./use-record-lesson";

freshDatabase();

const LESSON = { classroomId: "class", subjectId: "math", lessonContentIds: [] };

function Lesson() {
  const { recordLesson, undoRecord, error } = useRecordLesson();
  return (
    <>
      <button type="button" onClick={() => void recordLesson(LESSON)}>
        record
      </button>
      <button type="button" onClick={() => void undoRecord(LESSON.classroomId, LESSON.subjectId)}>
        undo
      </button>
      <p role="alert">{error}</p>
    </>
  );
}

test("a lesson is recorded and taken back, and a refusal is told until the next attempt", async () => {
  const records = () => repositories.lessonRecord.getByClassroom(LESSON.classroomId);
  const press = (name: string) => page.getByRole("button", { name }).click();
  const message = expect.element(page.getByRole("alert"));
  render(<Lesson />);
  await press("record");
  await until(async () => expect(await records()).toHaveLength(1));
  setReadOnlyMode(db.name, true);
  await press("record");
  await message.toHaveTextContent("فقط‌خواندنی");
  await press("undo");
  await message.toHaveTextContent(/^خطا در لغو ثبت تدریس$/);
  setReadOnlyMode(db.name, false);
  await press("undo");
  await message.toBeEmptyDOMElement();
  await until(async () => expect(await records()).toEqual([]));
});
