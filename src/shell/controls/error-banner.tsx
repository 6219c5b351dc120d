import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { Notice } from "./notice";
import { showRefusal } from "./show-refusal";

interface ErrorBannerProps {
  className?: string;
  children: ReactNode;
}

/** Says aloud and in sight what went wrong. */
export function ErrorBanner(props: ErrorBannerProps) {
  return <Notice {...props} ref={showRefusal} tone="destructive" role="alert" icon={CircleAlert} />;
}
