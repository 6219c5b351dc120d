import { CircleAlert } from "lucide-react";

/** Why nothing was saved. The button that was pressed may stand a screen further down, so the box comes into sight by itself. */
export function SaveError({ children }: { children: string }) {
  return (
    <p
      ref={showOnce}
      role="alert"
      className="banner scroll-mt-24 bg-destructive-tint text-destructive-foreground"
    >
      <CircleAlert aria-hidden />
      {children}
    </p>
  );
}

function showOnce(box: HTMLElement | null) {
  box?.scrollIntoView({ block: "nearest" });
}
