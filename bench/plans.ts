import type { IndexTopic } from "@/content/model/content-files";
import { contentSyncService } from "@/content/packages/content-sync-service";
import { sha256 } from "@/platform/sha256";
import { db } from "@/store/core/db";
import type { LessonContent } from "@/store/core/records";
import type { BenchRow } from "./rows";

/** What a teacher waits for in the content library, once the files are there. */
export async function preparePlanRows(grade: number): Promise<BenchRow[]> {
  const topics = await db.lessonContent.where("grade").equals(grade).toArray();
  const section = { grade, section: 2, topics: topics.slice(0, 40) };
  const index = new Blob([JSON.stringify({ grade, topics: topics.map(syllabusLine) })]);
  const address = URL.createObjectURL(index);
  const checksum = await sha256(new Uint8Array(await index.arrayBuffer()));
  return [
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
