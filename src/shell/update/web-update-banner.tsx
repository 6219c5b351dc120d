import { useState, useSyncExternalStore } from "react";
import {
  getUnfinishedWork,
  hasUnfinishedWork,
  onUnfinishedWorkChange,
} from "@/shell/classroom/unfinished-work";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { UpdateCard } from "./update-card";
import { applyWaitingWorker } from "./web-update";
import { webUpdateSignal } from "./web-update-signal";

/**
 * Offers the newer build that the browser has ready. It loads the page again, so it waits for unsaved input: it names
 * that, makes room for the button that saves it, and comes back afterwards.
 */
export function WebUpdateBanner() {
  const [state, setState] = useState<"offering" | "applying" | "warning" | "waiting">("offering");
  const openWork = useSyncExternalStore(onUnfinishedWorkChange, listOpenWork);
  if (!openWork && (state === "warning" || state === "waiting")) setState("offering");
  if (state === "waiting") return null;

  async function apply() {
    if (hasUnfinishedWork()) return setState("warning");
    setState("applying");
    await applyWaitingWorker();
    setState("offering");
  }

  return (
    <UpdateCard
      title="دورویک تازه شد!"
      text="نسخه‌ی تازه آماده است — فقط یک تپ تا فعال شدن"
      onLater={() => webUpdateSignal.putAside()}
    >
      {state === "warning" ? (
        <>
          <Notice tone="warning" role="alert">
            اول این را تمام کن تا چیزی از دست نرود: {openWork}
          </Notice>
          <Button variant="secondary" onClick={() => setState("waiting")}>
            باشد، بعد از آن
          </Button>
        </>
      ) : (
        <Button busy={state === "applying"} onClick={apply}>
          تازه کن
        </Button>
      )}
    </UpdateCard>
  );
}

function listOpenWork(): string {
  return getUnfinishedWork()
    .map(({ label }) => label)
    .join("، ");
}
