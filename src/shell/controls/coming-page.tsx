import { Hourglass } from "lucide-react";
import type { ReactNode } from "react";
import { EmptyState } from "./empty-state";
import { PageHeader } from "./page-header";

/** The page of an address whose subsystem isn't built yet: its name and the plain truth. */
export function ComingPage({ title, action }: { title: string; action?: ReactNode }) {
  return (
    <div className="page">
      <PageHeader title={title} action={action} />
      <EmptyState icon={Hourglass} title="این بخش هنوز آماده نیست." />
    </div>
  );
}
