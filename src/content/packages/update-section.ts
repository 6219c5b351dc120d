import { lessonPlanEditService, type SectionDiscardResult } from "@/content/plan/lesson-plan-edit-service";
import { contentSyncService } from "./content-sync-service";

/** What becomes of the topics that the teacher has edited when their section is updated. */
export type EditsChoice = "keepEdits" | "overwriteAll";

/** Tells what became of her edits, unless they stay. */
export async function updateSection(
  grade: number,
  section: number,
  choice: EditsChoice = "keepEdits",
): Promise<SectionDiscardResult | undefined> {
  const discarded =
    choice === "overwriteAll"
      ? await updateSectionDiscardingEdits(grade, section)
      : void (await contentSyncService.downloadPackage(grade, section));
  bringBackTopics(grade).catch(() => undefined);
  return discarded;
}

/** A topic whose plan was taken back is still taught. */
async function bringBackTopics(grade: number): Promise<void> {
  const { index } = (await contentSyncService.getManifest(grade)) ?? {};
  if (index) await contentSyncService.applyIndex(index.url, index.checksum, grade);
}

/** Nothing on the device changes before the new package is there. */
export async function updateSectionDiscardingEdits(
  grade: number,
  section: number,
): Promise<SectionDiscardResult> {
  const fetched = await contentSyncService.fetchPackage(grade, section);
  const topics = new Set(fetched.file.topics.map(({ id }) => id));
  const discarded = await lessonPlanEditService.discardSectionEdits(grade, section, topics);
  await contentSyncService.installPackage(grade, section, fetched);
  return discarded;
}
