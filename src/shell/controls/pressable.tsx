import type { ReactNode } from "react";
import { Link } from "wouter";

export interface Press {
  /** Leads to another page; otherwise `onClick` says what happens here. */
  href?: string;
  onClick?: () => void;
}

interface PressableProps extends Press {
  "aria-expanded"?: boolean;
  className: string;
  children: ReactNode;
}

/** For pieces that look the same whether they are links or buttons. */
export function Pressable({ href, ...rest }: PressableProps) {
  return href === undefined ? <button type="button" {...rest} /> : <Link href={href} {...rest} />;
}
