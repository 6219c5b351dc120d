import { StudentProfilePage } from "@/students/profile/student-profile-page";

export default function Page() {
  return <StudentProfilePage />;
}
