import type {
  ContentIndexFile,
  ContentManifest,
  ContentPackageFile,
  DownloadTicket,
} from "@/content/model/content-files";
import { isTeacherOwned } from "@/content/model/topic-ownership";
import { teachingService } from "@/lessons/teaching-service";
import { sha256 } from "@/platform/sha256";
import { browserStorage } from "@/platform/storage";
import { rawFetch } from "@/shell/server/raw-fetch";
import { db } from "@/store/core/db";
import { isLive, now } from "@/store/core/ids";
import type { ContentPackage, LessonContent } from "@/store/core/records";
import { forgetProgressCheck } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { contentApiService } from "./content-api-service";
import { markSectionVersionNotified } from "./content-marks";
import { outdatePackage, packageId } from "./installed-packages";
import { buildInstalled, buildStub, isKeptByTeacher, officialOrders } from "./official-rows";
import { applyPendingTeacherOrders, removeTopics } from "./pending-teacher-orders";
import { keepTeacherOrder } from "./plan-orders";

const FILE_TIMEOUT_MS = 120_000;

/** Where the browser remembers the checksum of the syllabus that was applied last. */
const syllabusKey = (grade: number) => `app_content_syllabus_v1:${grade}`;

/** A section's lesson plans as they came from the server, verified. */
interface FetchedPackage {
  version: number;
  file: ContentPackageFile;
}

/**
 * Brings the curriculum onto the device. What it writes is no change of the teacher's: it isn't sent anywhere, works
 * in read-only mode, and leaves what she has edited, and her order of topics, as they are.
 */
export const contentSyncService = {
  getManifest: contentApiService.getManifest,

  getInstalledPackages(grade: number): Promise<ContentPackage[]> {
    return db.contentPackages.where("grade").equals(grade).toArray();
  },

  needsUpdate(installed: Pick<ContentPackage, "version"> | undefined, publishedVersion: number): boolean {
    return !installed || installed.version < publishedVersion;
  },

  async countEditedTopics(grade: number, section: number): Promise<number> {
    const topics = await repositories.lessonContent.getByGrade(grade);
    return topics.filter((topic) => topic.section === section && topic.editsByTeacher).length;
  },

  /** Writes the syllabus of a grade: a line for each topic whose plan isn't on the device, and the official order of all. */
  async applyIndex(url: string, checksum: string, grade: number): Promise<void> {
    const index: ContentIndexFile = await fetchFile({ url, checksum });
    if (index.grade !== grade) throw new Error("grade_mismatch");
    const orders = officialOrders(index.topics);
    await db.transaction("rw", db.lessonContent, db.contentPackages, db.appSettings, async () => {
      const rows = await readGrade(grade);
      const rowOf = new Map(rows.map((row) => [row.id, row]));
      const stubs = index.topics.flatMap((topic) => {
        const existing = rowOf.get(topic.id);
        if (existing && (hasPlan(existing) || isKeptByTeacher(existing))) return [];
        const stub = buildStub(topic, existing, orders.get(topic.id) ?? topic.planOrder);
        const fresh = keepTeacherOrder(stub, existing);
        return existing && contentText(existing) === contentText(fresh) ? [] : [fresh];
      });
      const gone = rows.filter(({ id, source }) => source === "index" && !orders.has(id));
      await alignPlanOrders(rows, orders);
      await db.lessonContent.bulkPut(stubs);
      // The month of such a plan may have been installed without it, while the topic was hers.
      const sections = new Set(stubs.filter((stub) => stub.isPlanPublished).map(({ section }) => section));
      for (const section of sections) await outdatePackage(db.contentPackages, { grade, section });
      await removeTopics(db, gone);
      if (stubs.length + gone.length > 0) await forgetProgressCheck(db);
    });
    browserStorage.write(syllabusKey(grade), checksum);
    await applyPendingTeacherOrders(db);
    countProgress();
  },

  /** Applies a syllabus that has been published since. The first one is fetched by the page that needs it. */
  async updateSyllabus({ index }: ContentManifest, grade: number): Promise<void> {
    if (!index || browserStorage.read(syllabusKey(grade)) === index.checksum) return;
    if (await repositories.lessonContent.hasSyllabus(grade))
      await contentSyncService.applyIndex(index.url, index.checksum, grade);
  },

  async downloadPackage(grade: number, section: number): Promise<void> {
    const fetched = await contentSyncService.fetchPackage(grade, section);
    await contentSyncService.installPackage(grade, section, fetched);
  },

  async fetchPackage(grade: number, section: number): Promise<FetchedPackage> {
    const ticket = await contentApiService.getDownloadTicket(grade, section);
    const file: ContentPackageFile = await fetchFile(ticket);
    assertMeantFor(grade, section, file);
    return { version: ticket.version, file };
  },

  async installPackage(grade: number, section: number, { version, file }: FetchedPackage): Promise<void> {
    assertMeantFor(grade, section, file);
    const orders = officialOrders(file.topics);
    await db.transaction("rw", db.lessonContent, db.contentPackages, db.appSettings, async () => {
      const rows = await readGrade(grade);
      const rowOf = new Map(rows.map((row) => [row.id, row]));
      const fresh = file.topics.flatMap((topic) => {
        const existing = rowOf.get(topic.id);
        if (existing && isKeptByTeacher(existing)) return [];
        const planOrder = orders.get(topic.id) ?? topic.planOrder;
        return [keepTeacherOrder(buildInstalled(topic, existing, { grade, section, planOrder }), existing)];
      });
      const gone = rows.filter(
        (row) =>
          row.source === "package" && row.section === section && !orders.has(row.id) && !isKeptByTeacher(row),
      );
      await db.lessonContent.bulkPut(fresh);
      await removeTopics(db, gone);
      await db.contentPackages.put({
        id: packageId(grade, section),
        grade,
        section,
        version,
        topicCount: file.topics.length,
        installedAt: now(),
      });
      await forgetProgressCheck(db);
    });
    markSectionVersionNotified(grade, section, version);
    // Topics may have gone with their plans that the syllabus still has.
    browserStorage.remove(syllabusKey(grade));
    await applyPendingTeacherOrders(db);
    countProgress();
  },
};

/** Of two versions that say the same it is the same. Every look into the library brings the whole syllabus. */
function contentText(topic: LessonContent): string {
  return JSON.stringify({ ...topic, version: 0, updatedAt: "" });
}

/** Nobody waits for it; what fails is counted at the next start. */
function countProgress(): void {
  teachingService.runDailyProgressCheck().catch(() => undefined);
}

/** Deleted rows too. */
function readGrade(grade: number): Promise<LessonContent[]> {
  return db.lessonContent.where("grade").equals(grade).toArray();
}

/** The official place of topics with a plan; the place of a teacher's own topic changes only when it has none. */
async function alignPlanOrders(
  rows: readonly LessonContent[],
  orders: ReadonlyMap<string, number>,
): Promise<void> {
  const moved = rows.flatMap((row) => {
    const planOrder = orders.get(row.id);
    if (planOrder === undefined || planOrder === row.planOrder || !hasPlan(row)) return [];
    return isTeacherOwned(row) && typeof row.planOrder === "number" ? [] : [{ ...row, planOrder }];
  });
  await db.lessonContent.bulkPut(moved);
}

function hasPlan(row: LessonContent): boolean {
  return isLive(row) && row.isPlanAvailable;
}

function assertMeantFor(grade: number, section: number, file: ContentPackageFile): void {
  if (file.grade !== grade || file.section !== section) throw new Error("package_mismatch");
}

/** Gives the file only when it is whole. */
async function fetchFile({ url, checksum }: Pick<DownloadTicket, "url" | "checksum">) {
  const abort = new AbortController();
  const timer = setTimeout(() => abort.abort(), FILE_TIMEOUT_MS);
  try {
    const response = await rawFetch(url, { signal: abort.signal });
    if (!response.ok) throw new Error(`HTTP ${response.status}`);
    const bytes = new Uint8Array(await response.arrayBuffer());
    if ((await sha256(bytes)) !== checksum.toLowerCase()) throw new Error("checksum_mismatch");
    return JSON.parse(new TextDecoder().decode(bytes));
  } finally {
    clearTimeout(timer);
  }
}
