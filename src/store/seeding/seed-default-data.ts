import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import { CONTENT_SEED_VERSION } from "@/store/core/schema";
import { repositories } from "@/store/repositories/repositories";

/** How many subjects each grade and branch has: enough to see that none is missing without loading the whole list. */
export const SUBJECT_COUNTS = {
  g1: 7,
  g2: 7,
  g3: 8,
  g4: 8,
  g5: 8,
  g6: 10,
  g7: 13,
  g8: 13,
  g9: 13,
  g10_math: 16,
  g10_exp: 16,
  g10_hum: 17,
  g10_isl: 19,
  g11_math: 18,
  g11_exp: 17,
  g11_hum: 17,
  g11_isl: 20,
  g12_math: 14,
  g12_exp: 13,
  g12_hum: 15,
  g12_isl: 16,
};

/** To be awaited at every start, before anything reads subjects or lesson content. Mostly it only looks. */
export async function seedDefaultData(): Promise<void> {
  const [isComplete, legacyRows, settings] = await Promise.all([
    hasAllSubjects(),
    db.officialCurriculum.count(),
    repositories.appSettings.getSettings(),
  ]);
  if (!isComplete) await seedSubjects();
  if (legacyRows > 0) await db.officialCurriculum.clear();
  if (!settings || !(settings.contentSeedVersion >= CONTENT_SEED_VERSION)) await removeBundledContent();
}

async function hasAllSubjects(): Promise<boolean> {
  const present = new Set(await db.subjects.toCollection().primaryKeys());
  return Object.entries(SUBJECT_COUNTS).every(([group, count]) =>
    Array.from({ length: count }, (_, index) => `subj_${group}_${index + 1}`).every((id) => present.has(id)),
  );
}

/** One transaction, so that no other tab and no later start ever finds half a list, or adds it a second time. */
async function seedSubjects(): Promise<void> {
  const { DEFAULT_SUBJECTS } = await import("@/store/rules/default-subjects");
  await db.transaction("rw", db.subjects, async () => {
    if (await hasAllSubjects()) return;
    await db.subjects.clear();
    await db.subjects.bulkAdd(DEFAULT_SUBJECTS.map((subject) => ({ ...createBaseEntity(), ...subject })));
  });
}

/** Earlier versions brought lesson content with them. It comes in packages now. */
async function removeBundledContent(): Promise<void> {
  await db.transaction("rw", db.appSettings, db.lessonContent, async () => {
    await db.lessonContent.filter((row) => row.source === "bundled").delete();
    await repositories.appSettings.patch({ contentSeedVersion: CONTENT_SEED_VERSION });
  });
}
