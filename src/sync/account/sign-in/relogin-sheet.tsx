import { CircleCheck } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { reloginHeadline } from "../../engine/sync-texts";
import { RELOGIN_ERROR_MESSAGES } from "./auth-error-messages";
import { reloginService } from "./relogin-service";
import { CodeField, SentToLine, SignInError } from "./sign-in-fields";
import { useCodeSignIn } from "./use-code-sign-in";

interface ReloginSheetProps {
  open: boolean;
  onClose: () => void;
  /** Unsent changes; null where the screen doesn't speak of them. */
  queued: number | null;
}

/** Signs this device in again, with the number that it already has. Nothing is deleted. */
export function ReloginSheet({ open, onClose, queued }: ReloginSheetProps) {
  const opening = useOpeningCount(open);
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="ورود دوباره">
      <Relogin key={opening} queued={queued} onClose={onClose} />
    </ResponsiveSheet>
  );
}

function Relogin({ queued, onClose }: Omit<ReloginSheetProps, "open">) {
  const [view, setView] = useState<"intro" | "code" | "done">("intro");
  const signIn = useCodeSignIn({
    isCodeShown: view === "code",
    messages: RELOGIN_ERROR_MESSAGES,
    request: () => reloginService.requestCode(),
    verify: (_phone, code) => reloginService.verify(code),
    onSent: () => setView("code"),
    onVerified: () => setView("done"),
  });
  const { isBusy } = signIn;

  if (view === "done") {
    return (
      <div className="grid gap-4">
        <p role="status" className="flex items-start gap-2 font-semibold">
          <CircleCheck aria-hidden className="mt-0.5 flex-none text-success" />
          ورود انجام شد؛ همگام‌سازی ادامه پیدا می‌کند.
        </p>
        <Button size="lg" onClick={onClose}>
          باشه
        </Button>
      </div>
    );
  }

  if (view === "intro") {
    return (
      <div className="grid gap-4">
        <p className="font-semibold">
          {queued === null ? "ورود این گوشی به حسابت با یک کد تأیید تازه می‌شود." : reloginHeadline(queued)}
        </p>
        <p className="text-muted-foreground text-sm">
          هیچ داده‌ای از این گوشی پاک نمی‌شود؛ پس از ورود، تغییرهایت خودشان ارسال می‌شوند. کد به همان شماره‌ای
          می‌رود که به این گوشی وصل است.
        </p>
        <SignInError signIn={signIn} />
        <Button size="lg" busy={isBusy} onClick={() => void signIn.submitPhone()}>
          ورود دوباره با شماره
        </Button>
      </div>
    );
  }

  return (
    <div className="grid gap-4">
      <p className="text-muted-foreground">
        <SentToLine signIn={signIn} />
      </p>
      <CodeField signIn={signIn} />
      <SignInError signIn={signIn} />
      <Button size="lg" busy={isBusy} disabled={!signIn.canVerify} onClick={() => void signIn.submitCode()}>
        تأیید
      </Button>
      <Button variant="ghost" disabled={isBusy} onClick={() => void signIn.submitPhone()}>
        کد را دوباره بفرست
      </Button>
    </div>
  );
}
