export { SchoolSection as Section } from "@/school/screens/school-section";
