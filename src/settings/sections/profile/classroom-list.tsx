export { MyClassroomsSection as Section } from "@/setup/my-classrooms/my-classrooms-section";
