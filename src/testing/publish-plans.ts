import type { ContentIndexFile, ContentPackageFile, PackageTopic } from "@/content/model/content-files";
import { blankDraft } from "@/content/model/lesson-plan-draft";
import { sha256 } from "@/platform/sha256";
import type { installServer } from "./fake-server";

type Section = { section: number; version: number; topics: readonly PackageTopic[] };

/** A topic with a plan, under its title as id. */
export function publishedTopic(topic: string, fields: Partial<PackageTopic> = {}): PackageTopic {
  const place = { grade: 3, subjectId: "subj_g3_2", planOrder: 0, isPlanAvailable: true };
  return { ...blankDraft(), ...place, id: topic, topic, source: "package", ...fields };
}

/** Lets the pretended server offer these sections of the third grade, with all their topics in the syllabus. */
export async function publishPlans(
  server: ReturnType<typeof installServer>,
  sections: readonly Section[],
): Promise<void> {
  const publish = async (file: ContentIndexFile | ContentPackageFile) => {
    const text = JSON.stringify(file);
    const checksum = await sha256(new TextEncoder().encode(text));
    server.answer(`GET /content/files/${checksum}`, () => text);
    return { url: `files/${checksum}`, checksum };
  };
  const index = await publish({
    grade: 3,
    topics: sections.flatMap(({ topics }) =>
      topics.map((topic) => ({ ...topic, isPlanPublished: topic.isPlanAvailable })),
    ),
  });
  const files = new Map<number, object>();
  for (const { section, version, topics } of sections) {
    files.set(section, { version, ...(await publish({ grade: 3, section, topics: [...topics] })) });
  }
  const packages = sections.map(({ section, version, topics }) => ({
    section,
    version,
    topicCount: topics.length,
    sizeBytes: 500 * 1024,
  }));
  server.answer("GET /content/manifest", () => ({ packages, index }));
  server.answer("POST /content/download-url", ({ body }) => files.get(body.section) ?? {});
}
