import { LessonTodayPage } from "@/teaching/lesson-today/lesson-today-page";

export default function Page() {
  return <LessonTodayPage />;
}
