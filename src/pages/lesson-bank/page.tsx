import { LessonBankPage } from "@/content/lesson-bank/lesson-bank-page";

export default function Page() {
  return <LessonBankPage />;
}
