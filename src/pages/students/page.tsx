import { StudentsPage } from "@/students/list/students-page";

export default function Page() {
  return <StudentsPage />;
}
