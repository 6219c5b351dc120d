export { LegalSection as Section } from "@/shell/legal/legal-section";
