import type { HomeworkInput, HomeworkWithSubject } from "../homework-service";

export interface HomeworkFormSheetProps {
  open: boolean;
  onClose: () => void;
  /** A subject that the caller has fixed. */
  preselectedSubjectId?: string;
  preselectedSubjectName?: string;
  homeworkToEdit?: HomeworkWithSubject;
  /** Both from the caller's write, such as `useCreateHomework`. */
  isSubmitting: boolean;
  error: string | undefined;
  /** The caller stores the values and closes the sheet. The topic is the one that the homework was taken from. */
  onSubmit: (values: HomeworkInput, lessonContentId?: string) => void;
}

/** Where the teacher writes or corrects one homework. */
export function HomeworkFormSheet(_: HomeworkFormSheetProps) {
  return null;
}
