import { CircleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { Notice } from "./notice";

interface ErrorBannerProps {
  className?: string;
  children: ReactNode;
}

/** Says aloud and in sight what went wrong. */
export function ErrorBanner(props: ErrorBannerProps) {
  return <Notice {...props} tone="destructive" role="alert" icon={CircleAlert} />;
}
