import { useSyncExternalStore } from "react";
import { useLocation } from "wouter";
import { isPhoneShell } from "@/platform/native";
import { isInSetup } from "@/shell/addresses";
import { hasUnfinishedWork, onUnfinishedWorkChange } from "@/shell/classroom/unfinished-work";
import { useBannerSlot, useBlockingSlot } from "@/shell/slots/use-slots";
import { ObsoleteVersionScreen } from "./obsolete-version-screen";
import { UpdateBanner } from "./update-banner";
import { useVersionNews } from "./use-version-news";
import { WebUpdateBanner } from "./web-update-banner";
import { webUpdateSignal } from "./web-update-signal";
import { WhatsNewSheet } from "./whats-new-sheet";

/** Tells of a newer version, of what it changed, and of one that no longer works. */
export function AppUpdatePrompt() {
  const { isChecked, update, changes, forgetUpdate, forgetChanges } = useVersionNews();
  const isWebUpdateReady = useSyncExternalStore(webUpdateSignal.subscribe, webUpdateSignal.isReady);
  const isWorkOpen = useSyncExternalStore(onUnfinishedWorkChange, hasUnfinishedWork);
  const [path] = useLocation();
  const isObsolete = update?.isObsolete === true;
  const isOffered = isPhoneShell()
    ? update !== undefined && !isObsolete
    : isWebUpdateReady && !isInSetup(path);

  useBlockingSlot("obsolete", isObsolete ? "wanted" : "idle");
  const mayTellChanges = useBlockingSlot("postUpdate", !isChecked ? "pending" : changes ? "wanted" : "idle");
  const mayOffer = useBannerSlot("appUpdate", isOffered);

  // The screen covers everything for good, so it waits until what was being typed is saved.
  if (isObsolete) return isWorkOpen ? null : <ObsoleteVersionScreen update={update} />;
  return (
    <>
      {mayOffer &&
        (update && isPhoneShell() ? (
          <UpdateBanner update={update} onClose={forgetUpdate} />
        ) : (
          <WebUpdateBanner />
        ))}
      <WhatsNewSheet open={mayTellChanges} changes={changes} onClose={forgetChanges} />
    </>
  );
}
