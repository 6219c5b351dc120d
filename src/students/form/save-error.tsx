import { ErrorBanner } from "@/shell/controls/error-banner";

/** Why nothing was saved. The button that was pressed may stand a screen further down, so the box comes into sight by itself. */
export function SaveError({ children }: { children: string }) {
  return (
    <div ref={showOnce}>
      <ErrorBanner>{children}</ErrorBanner>
    </div>
  );
}

function showOnce(box: HTMLElement | null) {
  box?.scrollIntoView({ block: "nearest" });
}
