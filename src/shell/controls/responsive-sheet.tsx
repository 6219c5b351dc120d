import { X } from "lucide-react";
import { type ReactNode, type SyntheticEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useSheetClose } from "./back-button";
import { Button } from "./button";
import { cn } from "./cn";
import { focusPanel, usePanelKeys, worksByKeys } from "./panel-keys";
import { markRoot } from "./root-marks";
import { lockPageScroll } from "./scroll-lock";
import { silenceBelow } from "./silence-below";
import { useKeyboardRoom } from "./use-keyboard-room";
import { useLastOpen } from "./use-last-open";

const MOVING_MS = 260;

interface ResponsiveSheetProps {
  open: boolean;
  onClose: () => void;
  children: ReactNode;
  /** Draws a title bar with a close button, also when it is "". */
  title?: string;
  /** The accessible name of a sheet without a title. */
  label?: string;
  variant?: "sheet" | "fullscreen";
  /** The width limit of the centred panel: "max-w-sm", "max-w-md", "max-w-3xl". */
  maxWidthClass?: string;
  /** Also holds for the Escape key. */
  closeOnAndroidBack?: boolean;
  closeOnBackdropClick?: boolean;
  bodyClassName?: string;
  frameClassName?: string;
}

/** A sheet at the bottom of a phone and in the middle of a wide screen. It may stand over the sheets and dialogs of the primitive. */
export function ResponsiveSheet(props: ResponsiveSheetProps) {
  const { open } = props;
  const [isPresent, setPresent] = useState(open);
  if (open && !isPresent) setPresent(true);
  useEffect(() => {
    if (open || !isPresent) return;
    const timer = setTimeout(() => setPresent(false), MOVING_MS);
    return () => clearTimeout(timer);
  }, [open, isPresent]);
  return isPresent && createPortal(<Layers {...props} />, document.body);
}

function Layers({
  open,
  onClose,
  closeOnAndroidBack = true,
  closeOnBackdropClick = true,
  variant = "sheet",
  maxWidthClass = "max-w-md",
  frameClassName,
  ...content
}: ResponsiveSheetProps) {
  const { title, label, children, bodyClassName } = useLastOpen(open, content);
  const [panel, setPanel] = useState<HTMLElement | null>(null);
  const backdrop = useRef<HTMLDivElement>(null);

  useCoveredPage(open && variant === "fullscreen");
  usePanelKeys(open ? panel : null, () => closeOnAndroidBack && onClose());
  useKeyboardRoom(open ? panel : null);
  useEffect(() => (open && backdrop.current ? silenceBelow(backdrop.current) : undefined), [open]);
  useFocusVisit(open ? panel : null);
  useFreeHand(open ? panel : null);
  useEffect(() => (open ? lockPageScroll() : undefined), [open]);
  useSheetClose(open && closeOnAndroidBack, onClose);

  return (
    <>
      <div
        ref={backdrop}
        aria-hidden
        data-state={open ? "open" : "closed"}
        className={cn(
          "scrim pointer-events-auto transition-opacity duration-260 ease-out motion-reduce:transition-none starting:opacity-0",
          !open && "opacity-0",
        )}
        onPointerDown={holdBack}
        onMouseDown={holdBack}
        onTouchStart={holdBack}
        onClick={closeOnBackdropClick ? onClose : undefined}
      />
      <div
        data-slot="responsive-sheet"
        dir="rtl"
        className={cn(
          "pointer-events-none fixed inset-x-0 top-0 bottom-(--keyboard) z-80 flex items-end justify-center",
          variant === "sheet" ? "sm:items-center sm:p-4" : "xl:items-center xl:p-4",
        )}
      >
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the panel takes no click, it only keeps it to itself. */}
        <div
          ref={setPanel}
          role="dialog"
          aria-modal
          aria-label={title || label}
          data-portal-sheet-body="true"
          data-state={open ? "open" : "closed"}
          inert={!open}
          tabIndex={-1}
          className={cn(
            "pointer-events-auto flex w-full flex-col overflow-hidden outline-none",
            "transition-[opacity,translate,scale] duration-260 ease-panel motion-reduce:transition-none",
            "starting:translate-y-3 starting:opacity-0",
            maxWidthClass,
            variant === "sheet" &&
              "max-h-(--panel-height) rounded-t-xl pb-[env(safe-area-inset-bottom)] bg-sheet shadow-sheet max-sm:max-w-none! sm:rounded-xl",
            variant === "fullscreen" &&
              "h-full bg-background pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)] max-xl:max-w-none! xl:h-auto xl:max-h-(--panel-height) xl:rounded-xl xl:bg-sheet xl:shadow-sheet",
            !open && "translate-y-3 opacity-0",
            variant === "sheet" ? "sm:starting:scale-95" : "xl:starting:scale-95",
            !open && (variant === "sheet" ? "sm:scale-95" : "xl:scale-95"),
            frameClassName,
          )}
          onPointerDown={holdOwnBack}
          onMouseDown={holdBack}
          onClick={holdBack}
          onTouchStart={holdOwnBack}
        >
          {title !== undefined && (
            <div className="flex flex-none items-center gap-2.5 ps-3 pe-4 pt-3 pb-2">
              <Button variant="secondary" size="icon" aria-label="بستن" onClick={onClose}>
                <X />
              </Button>
              <h2 className="wrap-anywhere min-w-0 font-bold text-lg leading-normal">{title}</h2>
            </div>
          )}
          <div className={cn("min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 pb-4", bodyClassName)}>
            {children}
          </div>
        </div>
      </div>
    </>
  );
}

function holdBack(event: SyntheticEvent) {
  event.stopPropagation();
}

/** A dialog opened from inside the panel must hear of presses outside itself, and they bubble through here. */
function holdOwnBack(event: SyntheticEvent) {
  if (event.currentTarget.contains(event.target as Node)) event.stopPropagation();
}

/**
 * A page that an opened panel covers wholly isn't painted: each letter of a long form would wait for it. It is back before
 * the first picture of the closing.
 */
function useCoveredPage(isCovered: boolean) {
  useLayoutEffect(() => {
    if (!isCovered) return;
    let uncover: (() => void) | undefined;
    const opening = setTimeout(() => {
      uncover = markRoot("data-page-covered");
    }, MOVING_MS);
    return () => {
      clearTimeout(opening);
      uncover?.();
    };
  }, [isCovered]);
}

/** Takes the focus of whoever works by keys into the panel and back to where it came from. A finger's focus stays. */
function useFocusVisit(panel: HTMLElement | null) {
  const [opener] = useState(() => (worksByKeys() ? document.activeElement : null));
  useEffect(() => {
    if (!panel || !(opener instanceof HTMLElement)) return;
    if (!panel.contains(document.activeElement)) focusPanel(panel);
    return () => {
      const current = document.activeElement;
      if (current === document.body || panel.contains(current)) opener.focus({ preventScroll: true });
    };
  }, [panel, opener]);
}

/**
 * An open panel of the dialog primitive fetches back every focus and stops every scroll outside itself. It
 * listens on the document, so what happens in this panel ends one step below.
 */
function useFreeHand(panel: HTMLElement | null) {
  useEffect(() => {
    if (!panel) return;
    const root = document.documentElement;
    const types = ["focusin", "focusout", "wheel", "touchmove"];
    function end(event: Event) {
      const goal = event instanceof FocusEvent ? event.relatedTarget : null;
      if ([event.target, goal].some((node) => node instanceof Node && panel?.contains(node))) {
        event.stopPropagation();
      }
    }
    for (const type of types) root.addEventListener(type, end, { passive: true });
    return () => {
      for (const type of types) root.removeEventListener(type, end);
    };
  }, [panel]);
}
