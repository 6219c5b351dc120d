import { useLiveStore } from "@/shell/use-live-store";
import { db } from "@/store/core/db";
import { createLiveQueryStore, HOME_STORE_KEEP_ALIVE_MS } from "@/store/core/live-query-store";
import type { AppSettings } from "@/store/core/records";
import {
  isNoticePending,
  isPhoneBound,
  isWithdrawn,
  needsLegacyNotice,
  needsPhoneBanner,
  readSettingsRow,
} from "@/store/core/settings-row";
import type { SyncAccountChoice } from "@/store/core/sync-settings";

export interface SyncAccountState {
  /** She signed in before there was a notice about records on the server. */
  legacyNotice: boolean;
  phoneBound: boolean;
  phoneBanner: boolean;
  /** The server hasn't heard yet that she accepted the notice. */
  noticePending: boolean;
  /** Her records leave the server, and this device may only be read. */
  withdrawn: boolean;
  /** When the server forgets them; null when it holds none. */
  purgeAfter?: string | null;
  /** What she has to decide before records travel again. */
  accountChoice: SyncAccountChoice | null;
  phone: string | null;
}

const NOTHING: SyncAccountState = {
  legacyNotice: false,
  phoneBound: false,
  phoneBanner: false,
  noticePending: false,
  withdrawn: false,
  accountChoice: null,
  phone: null,
};

function accountStateOf(row: AppSettings): SyncAccountState {
  return {
    legacyNotice: needsLegacyNotice(row),
    phoneBound: isPhoneBound(row),
    phoneBanner: needsPhoneBanner(row),
    noticePending: isNoticePending(row),
    withdrawn: isWithdrawn(row),
    ...(row.syncPurgeAfter !== undefined && { purgeAfter: row.syncPurgeAfter }),
    accountChoice: row.syncAccountChoice ?? null,
    phone: row.phone?.trim() || null,
  };
}

const accountState = createLiveQueryStore<SyncAccountState>({
  async fetch() {
    const row = await readSettingsRow(db);
    return row && accountStateOf(row);
  },
  fallback: NOTHING,
  fingerprint: JSON.stringify,
  // The next page shows its banners at once instead of moving down a moment later.
  keepAliveMs: HOME_STORE_KEEP_ALIVE_MS,
});

/** Before the first page is drawn: what the account asks for stands in its place from the start. */
export async function readAccountAhead(): Promise<void> {
  await accountState.hydrate();
  accountState.release();
}

/** What every screen about the account goes by. */
export function useSyncAccountState(): { data: SyncAccountState; isLoading: boolean } {
  const { data, isLoading } = useLiveStore(accountState);
  return { data, isLoading };
}
