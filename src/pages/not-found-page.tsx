import { MapPinOff } from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { useLaterView } from "@/shell/use-later-view";

const loadWizard = () => import("@/setup/wizard/onboarding-wizard").then((module) => module.OnboardingWizard);

export function NotFoundPage({ path }: { path: string }) {
  if (path.startsWith("/onboarding/")) return <NotFoundStep />;
  return (
    <main className="glow grid min-h-view place-content-center">
      <NotFound heading="h1" />
    </main>
  );
}

/** The setup keeps its frame, and with it the way back. */
function NotFoundStep() {
  const Wizard = useLaterView(loadWizard, true);
  return (
    Wizard && (
      <Wizard>
        <NotFound heading="h2" />
      </Wizard>
    )
  );
}

function NotFound({ heading }: { heading: "h1" | "h2" }) {
  return (
    <EmptyState
      icon={MapPinOff}
      tone="sky"
      heading={heading}
      title="این صفحه پیدا نشد"
      description="شاید نشانی اشتباه نوشته شده یا صفحه جابه‌جا شده باشد."
    >
      <Link href={linkTo("/")} className={emptyStateActionClass}>
        رفتن به خانه
      </Link>
    </EmptyState>
  );
}
