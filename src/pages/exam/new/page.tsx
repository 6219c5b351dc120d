import { NewExamPage } from "@/assessment/exam/new-exam-page";

export default function Page() {
  return <NewExamPage />;
}
