import { useEffect, useState } from "react";
import { getInstallSource, type InstallSource } from "@/shell/server/app-store";
import { getInstalledVersion } from "@/shell/server/installed-version";
import { postUpdateKnownCode, type VersionCheckResult, versionService } from "@/shell/server/version-service";

export interface VersionNews {
  isChecked: boolean;
  /** A newer version, or one that must be replaced, and where this one came from. */
  update?: VersionCheckResult & { source: InstallSource };
  /** What the sheet after an update tells. */
  changes?: Changes;
}

export interface Changes {
  versionName: string | null;
  releaseNotes: string | null;
}

/** Asks the server once for each page load. */
export function useVersionNews() {
  const [news, setNews] = useState<VersionNews>({ isChecked: false });
  useEffect(() => {
    let isShown = true;
    const learn = (more: Partial<VersionNews>) => isShown && setNews((known) => ({ ...known, ...more }));
    void versionService.check().then(async (result) => {
      if (!result || isPutAside(result)) return learn({ isChecked: true });
      // Known before the check counts as finished, or the sheet loses its turn to the next one.
      learn({ changes: await changesOf(result), isChecked: true });
      if (result.hasUpdate || result.isObsolete)
        learn({ update: { ...result, source: await getInstallSource() } });
    });
    return () => {
      isShown = false;
    };
  }, []);
  return {
    ...news,
    forgetUpdate: () => setNews(({ update: _, ...rest }) => rest),
    forgetChanges: () => setNews(({ changes: _, ...rest }) => rest),
  };
}

function isPutAside({ isObsolete, hasUpdate, release }: VersionCheckResult): boolean {
  return !isObsolete && hasUpdate && versionService.isDismissed(release.latest ?? 0);
}

async function changesOf({
  installed,
  isObsolete,
  release,
}: VersionCheckResult): Promise<Changes | undefined> {
  const isFirstStart = postUpdateKnownCode(installed);
  if (!isFirstStart || isObsolete) return undefined;
  // The server tells only of the newest version.
  if (installed === release.latest)
    return { versionName: release.versionName, releaseNotes: release.releaseNotes };
  return { versionName: (await getInstalledVersion()).name, releaseNotes: null };
}
