import { LoaderCircle } from "lucide-react";
import {
  type ComponentProps,
  cloneElement,
  isValidElement,
  type MouseEvent,
  type ReactElement,
  useState,
} from "react";
import { cn } from "./cn";

const VARIANTS = {
  default: "bg-primary text-primary-foreground active:bg-primary-pressed",
  quiet: "bg-accent text-accent-foreground active:bg-[color-mix(in_srgb,var(--accent)_86%,var(--primary))]",
  secondary: "bg-muted text-foreground active:bg-muted-pressed",
  destructive:
    "bg-destructive-tint text-destructive-foreground active:bg-[color-mix(in_srgb,var(--destructive-tint)_84%,var(--destructive))]",
  ghost: "text-foreground active:bg-muted",
  outline: "border-control-line text-foreground active:bg-muted",
  /** A word to press, among other words or beside them. It has their size. */
  text: "touch-area rounded-sm border-0 text-primary-ink underline decoration-1 underline-offset-6",
};

const SIZES = {
  default: "tall-12 gap-2 rounded-md px-5 py-2 text-base",
  lg: "tall-14 gap-2 rounded-[18px] px-6 py-2 font-bold text-lg",
  sm: "touch-area tall-10 gap-1.5 rounded-[12px] px-3.5 py-1 text-sm",
  xs: "touch-area tall-8 gap-1 rounded-sm px-2.5 py-0.5 text-xs [&>.lucide]:size-4",
  icon: "touch-area size-11 flex-none rounded-full",
};

interface ButtonLook {
  variant?: keyof typeof VARIANTS;
  size?: keyof typeof SIZES;
}

/** The look of a button for an element that is none, a link above all. */
export function buttonClass({ variant = "default", size = "default" }: ButtonLook = {}): string {
  return cn(
    "press relative inline-flex select-none items-center justify-center border border-transparent text-center font-semibold leading-normal",
    "disabled:cursor-not-allowed disabled:opacity-50 aria-disabled:cursor-not-allowed aria-disabled:opacity-50",
    // The spinner takes the place of an icon or of the padding, so the button keeps its width.
    "aria-busy:cursor-progress aria-busy:px-2 aria-busy:opacity-85 aria-busy:[&>.lucide~.lucide]:hidden",
    VARIANTS[variant],
    variant !== "text" && SIZES[size],
  );
}

export interface ButtonProps extends ComponentProps<"button">, ButtonLook {
  /** Gives the look and the behaviour to the single child, a link to another page say. */
  asChild?: boolean;
  /** Shows that the action runs. The button takes no second press but keeps the keyboard focus. */
  busy?: boolean;
}

export function Button({
  variant,
  size,
  asChild,
  busy,
  className,
  style,
  children,
  onClick,
  disabled,
  type = "button",
  ...rest
}: ButtonProps) {
  const [width, setWidth] = useState<number>();
  const look = cn(buttonClass({ variant, size }), className);
  if (asChild) {
    if (!isValidElement(children)) throw new Error("A button with asChild takes exactly one element.");
    const child = children as ReactElement<ComponentProps<"button">>;
    return cloneElement(child, {
      ...rest,
      disabled,
      style,
      onClick: (event: MouseEvent<HTMLButtonElement>) => {
        child.props.onClick?.(event);
        onClick?.(event);
      },
      className: cn(look, child.props.className),
    });
  }
  return (
    <button
      aria-busy={busy || undefined}
      {...rest}
      type={type}
      // A disabled button loses the focus, and the keyboard would begin at the top of the page again.
      disabled={disabled && !busy}
      className={look}
      style={busy ? { minWidth: width, ...style } : style}
      onClick={(event) => {
        if (busy) return event.preventDefault();
        if (busy !== undefined) setWidth(event.currentTarget.offsetWidth);
        onClick?.(event);
      }}
    >
      {busy && <Spinner />}
      {children}
    </button>
  );
}

export function Spinner({ className }: { className?: string }) {
  return (
    <LoaderCircle className={cn("size-4 animate-spin motion-reduce:[animation-duration:3s]", className)} />
  );
}
