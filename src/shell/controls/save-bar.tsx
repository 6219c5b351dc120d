import type { ComponentProps } from "react";
import { cn } from "./cn";
import { markRoot } from "./root-marks";

const mark = () => markRoot("data-save-bar");

/** The page's closing action, in the thumb's reach at any scroll position. */
export function SaveBar({ className, ...rest }: ComponentProps<"div">) {
  return <div {...rest} ref={mark} className={cn("save-bar", className)} />;
}
