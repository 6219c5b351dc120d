import { useState, useSyncExternalStore } from "react";
import { getPendingWork, hasPendingWork, onPendingWorkChange } from "@/shell/classroom/pending-work";
import { Button } from "@/shell/controls/button";
import { UpdateCard } from "./update-card";
import { applyWaitingWorker } from "./web-update";
import { webUpdateSignal } from "./web-update-signal";

/** Offers the newer build that the browser has ready. It loads the page again, so it waits for unsaved input. */
export function WebUpdateBanner() {
  const [isAsked, setAsked] = useState(false);
  const [isApplying, setApplying] = useState(false);
  const openWork = useSyncExternalStore(onPendingWorkChange, () =>
    getPendingWork()
      .map(({ label }) => label)
      .join("، "),
  );

  async function apply() {
    setAsked(true);
    if (hasPendingWork()) return;
    setApplying(true);
    await applyWaitingWorker();
    setApplying(false);
  }

  return (
    <UpdateCard
      title="دورویک تازه شد!"
      text="نسخه‌ی تازه آماده است — فقط یک تپ تا فعال شدن"
      onLater={() => webUpdateSignal.putAside()}
    >
      {isAsked && openWork && (
        <p role="alert" className="banner bg-warning-tint text-warning-foreground">
          اول این را تمام کن تا چیزی از دست نرود: {openWork}
        </p>
      )}
      <Button busy={isApplying} onClick={apply}>
        تازه کن
      </Button>
    </UpdateCard>
  );
}
