import { ClassroomQuestionPage } from "@/assessment/question/classroom-question-page";

export default function Page() {
  return <ClassroomQuestionPage />;
}
