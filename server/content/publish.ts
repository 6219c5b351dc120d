import { createHash } from "node:crypto";
import { promisify } from "node:util";
import { gzip } from "node:zlib";
import { z } from "zod";
import type { ContentIndexFile, ContentPackageFile, PackageTopic } from "@/content/model/content-files";
import { compareText } from "@/store/rules/text-order";
import type { Database, Queries } from "../database/database";
import type { Curriculum } from "./curriculum";

interface SectionChange {
  section: number;
  version: number;
  change: "new" | "changed" | "unchanged" | "gone";
}

interface ContentFile {
  checksum: string;
  sizeBytes: number;
  gzipped: Uint8Array;
}

interface Package {
  section: number;
  file: ContentFile;
  plansChecksum: string;
  topicCount: number;
}

const gradeRow = z.object({ by_operator: z.number() });
const sectionRow = z.object({
  section: z.number(),
  version: z.number(),
  plans_checksum: z.string(),
  is_offered: z.number(),
});
type SectionRow = z.infer<typeof sectionRow>;

/** Puts a grade's plans in place of those before, all or nothing. The server's own change nothing once an operator has published. */
export async function publishCurriculum(
  database: Database,
  { grade, topics }: Curriculum,
  publisher: "operator" | "server",
): Promise<SectionChange[]> {
  const index = await fileOf({ grade, topics: topics.map(indexTopic) });
  const packages = await packagesOf(grade, topics);

  return database.transaction(async (queries) => {
    const [published] = await queries.select(
      gradeRow,
      "SELECT by_operator FROM content_grades WHERE grade = ?",
      [grade],
    );
    if (publisher === "server" && published?.by_operator) return [];

    for (const { checksum, gzipped } of [index, ...packages.map(({ file }) => file)])
      await queries.run(
        "INSERT INTO content_files (checksum, gzipped) VALUES (?, ?) ON CONFLICT DO NOTHING",
        [checksum, gzipped],
      );
    await queries.run(
      `INSERT INTO content_grades (grade, index_checksum, by_operator) VALUES (?, ?, ?) ON CONFLICT (grade)
        DO UPDATE SET index_checksum = excluded.index_checksum, by_operator = excluded.by_operator`,
      [grade, index.checksum, Number(publisher === "operator")],
    );
    return publishSections(queries, grade, packages);
  });
}

async function publishSections(queries: Queries, grade: number, packages: readonly Package[]) {
  const rows = await queries.select(
    sectionRow,
    "SELECT section, version, plans_checksum, is_offered FROM content_sections WHERE grade = ?",
    [grade],
  );
  await queries.run("UPDATE content_sections SET is_offered = 0 WHERE grade = ?", [grade]);
  const changes: SectionChange[] = rows
    .filter(
      ({ section, is_offered }) => is_offered && !packages.some((offered) => offered.section === section),
    )
    .map(({ section, version }) => ({ section, version, change: "gone" }));
  for (const { section, file, plansChecksum, topicCount } of packages) {
    const change = changeOf(
      section,
      plansChecksum,
      rows.find((row) => row.section === section),
    );
    changes.push(change);
    await queries.run(
      `INSERT INTO content_sections
        (grade, section, version, plans_checksum, checksum, topic_count, size_bytes, is_offered)
        VALUES (?, ?, ?, ?, ?, ?, ?, 1) ON CONFLICT (grade, section)
        DO UPDATE SET version = excluded.version, plans_checksum = excluded.plans_checksum, checksum = excluded.checksum,
          topic_count = excluded.topic_count, size_bytes = excluded.size_bytes, is_offered = 1`,
      [grade, section, change.version, plansChecksum, file.checksum, topicCount, file.sizeBytes],
    );
  }
  return changes.sort((a, b) => a.section - b.section);
}

function changeOf(section: number, plansChecksum: string, last?: SectionRow): SectionChange {
  if (!last) return { section, version: 1, change: "new" };
  const isSame = last.plans_checksum === plansChecksum;
  return {
    section,
    version: isSame ? last.version : last.version + 1,
    change: !last.is_offered ? "new" : isSame ? "unchanged" : "changed",
  };
}

function packagesOf(grade: number, topics: readonly PackageTopic[]): Promise<Package[]> {
  const plans = topics.filter(({ isPlanAvailable }) => isPlanAvailable);
  const sections = [...new Set(plans.map(({ section }) => section))];
  return Promise.all(
    sections.map(async (section) => {
      const own = plans.filter((topic) => topic.section === section);
      const withoutOrder = own
        .map(({ planOrder: _, ...plan }) => plan)
        .sort((a, b) => compareText(a.id, b.id));
      return {
        section,
        file: await fileOf({ grade, section, topics: own }),
        plansChecksum: sha256(JSON.stringify(withoutOrder)),
        topicCount: own.length,
      };
    }),
  );
}

function indexTopic(topic: PackageTopic): ContentIndexFile["topics"][number] {
  const { id, grade, subjectId, section, chapterNumber, pageStart, pageEnd, planOrder } = topic;
  const { isChapterEnd, isCalendarBound, calendarNote } = topic;
  return {
    id,
    grade,
    subjectId,
    section,
    topic: topic.topic,
    chapterNumber,
    pageStart,
    pageEnd,
    planOrder,
    isChapterEnd,
    isCalendarBound,
    calendarNote,
    isPlanPublished: topic.isPlanAvailable,
  };
}

async function fileOf(content: ContentIndexFile | ContentPackageFile): Promise<ContentFile> {
  const text = JSON.stringify(content);
  return {
    checksum: sha256(text),
    sizeBytes: Buffer.byteLength(text),
    gzipped: await promisify(gzip)(text, { level: 9 }),
  };
}

function sha256(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}
