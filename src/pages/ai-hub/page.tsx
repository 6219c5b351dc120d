import { AiHubPage } from "@/ai/parent-message/ai-hub-page";

export default function Page() {
  return <AiHubPage />;
}
