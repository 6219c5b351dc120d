import * as Primitive from "@radix-ui/react-dialog";
import { X } from "lucide-react";
import {
  type ComponentProps,
  createContext,
  type Ref,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useState,
} from "react";
import { Button } from "./button";
import { cn } from "./cn";
import { isTopPanel, usePanelKeys } from "./panel-keys";
import { keepScrollRoom } from "./scroll-lock";
import { useKeyboardRoom } from "./use-keyboard-room";
import { useLastOpen } from "./use-last-open";

type RootProps = ComponentProps<typeof Primitive.Root>;

const RootContext = createContext<RootProps>({});

export function ModalRoot(props: RootProps) {
  return (
    <RootContext value={props}>
      <Primitive.Root {...props} />
    </RootContext>
  );
}

interface ModalPanelProps extends ComponentProps<typeof Primitive.Content> {
  family: "sheet" | "dialog";
  showCloseButton?: boolean;
  /** Closes at the press itself, also where the page stops the event. */
  closeOnPressOutside?: boolean;
}

/** What the sheet family and the dialog family have in common. */
export function ModalPanel({
  family,
  showCloseButton = true,
  closeOnPressOutside = false,
  className,
  children,
  ref,
  onCloseAutoFocus,
  ...rest
}: ModalPanelProps) {
  const { open = true } = useContext(RootContext);
  const opener = useOpener(open);
  const content = useLastOpen(open, children);
  const [panel, setPanel] = useState<HTMLElement | null>(null);
  usePanelKeys(open ? panel : null);
  useKeyboardRoom(open ? panel : null);
  usePressOutside(open && closeOnPressOutside ? panel : null);
  return (
    <Primitive.Portal>
      <Primitive.Overlay data-slot={`${family}-overlay`} className="scrim">
        <ScrollRoom />
      </Primitive.Overlay>
      <Primitive.Content
        {...rest}
        ref={(element) => {
          setPanel(element);
          return passOn(ref, element);
        }}
        onCloseAutoFocus={(event) => {
          onCloseAutoFocus?.(event);
          // The primitive would only return to a trigger of its own. Whoever has gone elsewhere meanwhile stays there.
          if (event.defaultPrevented || document.activeElement !== document.body) return;
          if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
        }}
        data-slot={`${family}-content`}
        className={cn(
          "group/panel fixed z-80 overflow-y-auto overscroll-contain border-line bg-sheet outline-none",
          className,
        )}
      >
        {showCloseButton && (
          // First, so that a keyboard never starts on the action itself; in the corner also while the panel scrolls.
          <div className={cn("sticky top-0 z-10 h-0 flex-none", family === "dialog" && "-mx-4 -mt-4")}>
            <Primitive.Close data-slot={`${family}-close`} asChild>
              <Button variant="secondary" size="icon" className="absolute start-3 top-3">
                <X />
                <span className="sr-only">بستن</span>
              </Button>
            </Primitive.Close>
          </div>
        )}
        {content}
      </Primitive.Content>
    </Primitive.Portal>
  );
}

/** What had the focus when the panel opened, before anything in it could take it. */
function useOpener(open: boolean): Element | null {
  const [wasOpen, setWasOpen] = useState(false);
  const [opener, setOpener] = useState<Element | null>(null);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setOpener(document.activeElement);
  }
  return opener;
}

function passOn<Element>(ref: Ref<Element> | undefined, element: Element | null) {
  if (typeof ref === "function") return ref(element);
  if (ref) ref.current = element;
}

/** The primitive locks the page exactly as long as its overlay stands. */
function ScrollRoom() {
  useLayoutEffect(keepScrollRoom, []);
  return null;
}

function usePressOutside(panel: HTMLElement | null) {
  const { onOpenChange } = useContext(RootContext);
  const close = useEffectEvent(() => onOpenChange?.(false));
  useEffect(() => {
    if (!panel) return;
    function hear({ target }: PointerEvent) {
      if (!panel || !(target instanceof Element) || !isTopPanel(panel) || panel.contains(target)) return;
      if (!target.closest("[data-portal-sheet-body]")) close();
    }
    document.addEventListener("pointerdown", hear, { capture: true });
    return () => document.removeEventListener("pointerdown", hear, { capture: true });
  }, [panel]);
}
