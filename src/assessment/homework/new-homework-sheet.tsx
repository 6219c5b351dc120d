import { useCreateHomework } from "../use-create-homework";
import { HomeworkFormSheet } from "./homework-form-sheet";

/** Writes and stores a homework for the active classroom. */
export function NewHomeworkSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { create, isSubmitting, error } = useCreateHomework();
  return (
    <HomeworkFormSheet
      open={open}
      onClose={onClose}
      isSubmitting={isSubmitting}
      error={error}
      onSubmit={(values, lessonContentId) => void create(values, onClose, lessonContentId)}
    />
  );
}
