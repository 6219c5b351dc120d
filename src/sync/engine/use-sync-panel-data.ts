import { useLiveStore } from "@/shell/use-live-store";
import { db } from "@/store/core/db";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { isSyncRunnable, isWithdrawn, readSettingsRow } from "@/store/core/settings-row";

interface SyncPanelData {
  engineEnabled: boolean;
  withdrawn: boolean;
  /** The teacher has to decide between this device's records and the account's. */
  choicePending: boolean;
}

const panelData = createLiveQueryStore<SyncPanelData>({
  async fetch() {
    const row = await readSettingsRow(db);
    return {
      engineEnabled: isSyncRunnable(row),
      withdrawn: isWithdrawn(row),
      choicePending: row?.syncAccountChoice !== undefined,
    };
  },
  fallback: { engineEnabled: false, withdrawn: false, choicePending: false },
  fingerprint: JSON.stringify,
});

export function useSyncPanelData(): { data: SyncPanelData; isLoading: boolean } {
  const { data, isLoading } = useLiveStore(panelData);
  return { data, isLoading };
}

/** Where nothing is synchronised there is nothing to tell. */
export function shouldShowSyncSection({ engineEnabled }: Pick<SyncPanelData, "engineEnabled">): boolean {
  return engineEnabled;
}
