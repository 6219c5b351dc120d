import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { useWrite } from "@/shell/use-write";
import { db } from "@/store/core/db";
import { TeacherError } from "@/store/core/teacher-error";
import {
  accountActionErrorText,
  CANCEL,
  REJOIN_CONFIRM,
  REJOIN_DONE,
  REJOIN_POINTS,
  REJOIN_TITLE,
  WITHDRAW_CONFIRM,
  WITHDRAW_POINTS,
  WITHDRAW_TITLE,
  withdrawDoneText,
} from "../backup/account-data-texts";
import { appAfterPull } from "../engine/app-engine";
import { startAppSyncEngine } from "../engine/app-sync";
import { appTransport } from "../engine/send/transport";
import { type FailedAction, rejoinSync, withdrawSync } from "../engine/withdrawal";
import { Points } from "./points";

interface SheetProps {
  open: boolean;
  onClose: () => void;
}

/** Takes her records off the server. From then on this device may only be read. */
export function WithdrawSheet(props: SheetProps) {
  async function withdraw() {
    const result = await withdrawSync(db, await appTransport(db), { afterPull: appAfterPull });
    return result.ok ? withdrawDoneText(result.purgeAfter) : refuse(result);
  }
  return (
    <StepSheet
      {...props}
      title={WITHDRAW_TITLE}
      points={WITHDRAW_POINTS}
      confirm={WITHDRAW_CONFIRM}
      isGrave
      act={withdraw}
    />
  );
}

/** Brings them back there, and lets her record again. */
export function RejoinSheet(props: SheetProps) {
  async function rejoin() {
    const result = await rejoinSync(db, await appTransport(db));
    if (!result.ok) return refuse(result);
    void startAppSyncEngine().catch(() => undefined);
    return REJOIN_DONE;
  }
  return (
    <StepSheet {...props} title={REJOIN_TITLE} points={REJOIN_POINTS} confirm={REJOIN_CONFIRM} act={rejoin} />
  );
}

const FAILURE = accountActionErrorText("server") ?? "";

function refuse({ error }: FailedAction): never {
  // The engine doesn't run here, and nobody else would offer her the way back in.
  if (error === "unauthorized") patchSyncStatus({ phase: "stopped", reason: error });
  throw new TeacherError(accountActionErrorText(error) ?? FAILURE);
}

interface StepProps {
  title: string;
  points: readonly string[];
  confirm: string;
  isGrave?: boolean;
  /** Gives the sentence that tells what was done. */
  act: () => Promise<string>;
}

function StepSheet({ open, onClose, title, ...step }: SheetProps & StepProps) {
  const opening = useOpeningCount(open);
  return (
    <ResponsiveSheet open={open} onClose={onClose} title={title}>
      <Step key={opening} {...step} onClose={onClose} />
    </ResponsiveSheet>
  );
}

function Step({
  points,
  confirm,
  isGrave = false,
  act,
  onClose,
}: Omit<StepProps, "title"> & Pick<SheetProps, "onClose">) {
  const { isBusy, error, run } = useWrite();
  const [done, setDone] = useState<string>();

  if (done) {
    return (
      <div className="grid gap-4">
        <p role="status">{done}</p>
        <Button variant="secondary" size="lg" onClick={onClose}>
          باشه
        </Button>
      </div>
    );
  }
  return (
    <div className="grid gap-4">
      <Points points={points} />
      {error && <ActionError>{error}</ActionError>}
      <div className="grid gap-2.5">
        <Button
          variant={isGrave ? "destructive" : "default"}
          size="lg"
          busy={isBusy}
          onClick={() => void run(async () => setDone(await act()), FAILURE)}
        >
          {confirm}
        </Button>
        <Button variant="secondary" size="lg" disabled={isBusy} onClick={onClose}>
          {CANCEL}
        </Button>
      </div>
    </div>
  );
}
