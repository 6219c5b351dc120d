import { AiHubPage } from "@/students/parent-message/ai-hub-page";

export default function Page() {
  return <AiHubPage />;
}
