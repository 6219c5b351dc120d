import type { IndexTopic } from "@/content/model/content-files";
import { draftFromContent } from "@/content/model/lesson-plan-draft";
import { contentSyncService } from "@/content/packages/content-sync-service";
import { lessonPlanEditService } from "@/content/plan/lesson-plan-edit-service";
import { sha256 } from "@/platform/sha256";
import { db } from "@/store/core/db";
import type { LessonContent } from "@/store/core/records";
import type { BareDatabase } from "./bare";
import type { BenchRow } from "./rows";

/** What a teacher waits for while a plan is stored, and in the content library once the files are there. */
export async function preparePlanRows(grade: number, bare: BareDatabase): Promise<BenchRow[]> {
  const topics = await db.lessonContent.where("grade").equals(grade).toArray();
  const section = { grade, section: 2, topics: topics.slice(0, 40) };
  const index = new Blob([JSON.stringify({ grade, topics: topics.map(syllabusLine) })]);
  const address = URL.createObjectURL(index);
  const checksum = await sha256(new Uint8Array(await index.arrayBuffer()));
  const changed = topics.at(-1);
  if (!changed) throw new Error(`Grade ${grade} has no plans.`);
  return [
    {
      name: "store a changed plan",
      limit: "30 ms",
      run: () => lessonPlanEditService.saveDraft(changed.id, draftFromContent(changed)),
      floor: () => bare.readAndPut("lessonContent", [changed.id]),
    },
    {
      name: "install a section of 40 plans",
      limit: "400 ms",
      run: (round) => contentSyncService.installPackage(grade, 2, { version: round, file: section }),
    },
    {
      name: "apply a syllabus of 300 topics",
      limit: "300 ms",
      run: () => contentSyncService.applyIndex(address, checksum, grade),
    },
  ];
}

function syllabusLine(plan: LessonContent): IndexTopic {
  const { id, grade, subjectId, section, topic, chapterNumber, pageStart, pageEnd, planOrder } = plan;
  return { id, grade, subjectId, section, topic, chapterNumber, pageStart, pageEnd, planOrder };
}
