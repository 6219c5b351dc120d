import type { SyncStatus } from "@/shell/status/sync-status";
import { useLaterView } from "@/shell/use-later-view";
import { useSyncStatus } from "@/sync/engine/use-sync-status";

const loadNews = () => import("./sync-news").then((module) => module.SyncNews);

/** What synchronisation wants the teacher to know, on whichever page. */
export function SyncBanners() {
  const status = useSyncStatus();
  const News = useLaterView(loadNews, mayHaveNews(status));
  return News && <News status={status} />;
}

function mayHaveNews({ phase, clockSkewMs, initialUpload, lost, classroomNotice }: SyncStatus): boolean {
  return phase === "stopped" || !!clockSkewMs || !!initialUpload || lost > 0 || !!classroomNotice;
}
