import { Hourglass } from "lucide-react";
import { EmptyState } from "./empty-state";
import { PageHeader } from "./page-header";

/** The page of an address whose subsystem isn't built yet: its name and the plain truth. */
export function ComingPage({ title }: { title: string }) {
  return (
    <div className="page">
      <PageHeader title={title} />
      <EmptyState icon={Hourglass} title="این بخش هنوز آماده نیست." />
    </div>
  );
}
