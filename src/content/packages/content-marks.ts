import { browserStorage } from "@/platform/storage";
import { isRecord } from "@/store/rules/untrusted";

/* Which version of a section's lesson plans the teacher has been offered already, or has installed. */

const KEY = "app_content_update_seen_v1";

/** Section keys with the version of their package. */
type SeenVersions = Record<string, number>;

type SeenListener = (marked: { grade: number; sections: number[] }) => void;
const listeners = new Set<SeenListener>();

export function seenKey(grade: number, section: number): string {
  return `${grade}:${section}`;
}

export function readSeen(): SeenVersions {
  const stored = browserStorage.readJson(KEY);
  const versions = Object.entries(isRecord(stored) ? stored : {});
  return Object.fromEntries(
    versions.filter((entry): entry is [string, number] => typeof entry[1] === "number"),
  );
}

export function writeSeen(versions: SeenVersions): void {
  browserStorage.writeJson(KEY, versions);
}

export function markSectionVersionNotified(grade: number, section: number, version: number): void {
  writeSeen({ ...readSeen(), [seenKey(grade, section)]: version });
  for (const listener of [...listeners]) {
    try {
      listener({ grade, sections: [section] });
    } catch {
      // One broken screen must not keep the others from hearing.
    }
  }
}

/** The section will be offered again. */
export function forgetSectionVersionNotified(grade: number, section: number): void {
  const { [seenKey(grade, section)]: forgotten, ...others } = readSeen();
  if (forgotten !== undefined) writeSeen(others);
}

/** Tells of sections as they are marked. Returns the removal. */
export function onSeenChanged(listener: SeenListener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
