import { HomeworkPage } from "@/assessment/homework/homework-page";

export default function Page() {
  return <HomeworkPage />;
}
