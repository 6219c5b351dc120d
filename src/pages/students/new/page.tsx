import { NewStudentPage } from "@/students/form/new-student-page";

export default function Page() {
  return <NewStudentPage />;
}
