import { RemedialPlanPage } from "@/teaching/catch-up/remedial-plan-page";

export default function Page() {
  return <RemedialPlanPage />;
}
