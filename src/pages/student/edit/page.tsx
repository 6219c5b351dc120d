import { EditStudentPage } from "@/students/form/edit-student-page";

export default function Page() {
  return <EditStudentPage />;
}
