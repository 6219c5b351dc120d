import type { ManifestPackage } from "@/content/model/content-files";
import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { readSeen, seenKey, writeSeen } from "./content-marks";
import { contentSyncService } from "./content-sync-service";

/** The sections to announce, in the order of the school year. */
export interface ContentUpdateSummary {
  /** Installed, with something newer on the server. */
  updateSections: readonly number[];
  /** Never installed. */
  newSections: readonly number[];
}

export const NO_UPDATES: ContentUpdateSummary = { updateSections: [], newSections: [] };

/** Tells what the server has published since, and brings a newer syllabus. What she has put aside or installed is announced again only in a newer version. */
export const contentUpdateChecker = {
  async check(grade: number): Promise<ContentUpdateSummary> {
    try {
      const { updates, news } = await findNews(grade);
      return { updateSections: updates.map(sectionOf), newSections: news.map(sectionOf) };
    } catch {
      return NO_UPDATES;
    }
  },

  /** For the grade of the active classroom; null when there is none. */
  async checkForBadge(): Promise<ContentUpdateSummary | null> {
    const classroom = await getActiveClassroom().catch(() => undefined);
    return classroom ? contentUpdateChecker.check(classroom.grade) : null;
  },

  /** Puts aside what is announced now. */
  async dismissCurrent(): Promise<void> {
    const classroom = await getActiveClassroom();
    if (!classroom) return;
    const { updates, news } = await findNews(classroom.grade);
    const versions = [...updates, ...news].map((published) => [
      seenKey(classroom.grade, published.section),
      published.version,
    ]);
    if (versions.length) writeSeen({ ...readSeen(), ...Object.fromEntries(versions) });
  },
};

async function findNews(grade: number): Promise<{ updates: ManifestPackage[]; news: ManifestPackage[] }> {
  const [manifest, installed] = await Promise.all([
    contentSyncService.getManifest(grade),
    contentSyncService.getInstalledPackages(grade),
  ]);
  if (manifest) contentSyncService.updateSyllabus(manifest, grade).catch(() => undefined);
  const seen = readSeen();
  const installedOf = ({ section }: ManifestPackage) => installed.find((row) => row.section === section);
  const seenOf = ({ section }: ManifestPackage) => seen[seenKey(grade, section)];
  const published = manifest?.packages ?? [];
  return {
    updates: published.filter(
      (found) =>
        installedOf(found) &&
        contentSyncService.needsUpdate(installedOf(found), found.version) &&
        seenOf(found) !== found.version,
    ),
    news: published.filter((found) => !installedOf(found) && seenOf(found) === undefined),
  };
}

const sectionOf = ({ section }: ManifestPackage) => section;
