import { getActiveClassroomId, registerClassroomScopedCache } from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { shieldWithNames } from "./name-shield";

/** Undefined while no roster is known: then nobody can be taken for a stranger. */
let roster: readonly string[] | undefined;

registerClassroomScopedCache(() => {
  roster = undefined;
});

/** For shields that are called without names: they then know the students of the active classroom. Never rejects. */
export async function loadRosterNames(): Promise<void> {
  const read = async () => {
    const classroomId = await getActiveClassroomId();
    const names = await readRosterNames(classroomId);
    // She may have switched meanwhile.
    return classroomId === (await getActiveClassroomId()) ? names : undefined;
  };
  roster = await read().catch(() => undefined);
}

/**
 * Whom a text for this classroom may name, by default for the active one. To be read before the request: she may switch
 * while the model writes. Undefined where it can't be read.
 */
export async function readRosterNames(classroomId?: string | null): Promise<string[] | undefined> {
  try {
    const id = classroomId ?? (await getActiveClassroomId());
    return id ? await namesOfClassroom(id) : undefined;
  } catch {
    return undefined;
  }
}

/** The first and the last names of the students, each as a text of its own. */
export async function namesOfClassroom(classroomId: string): Promise<string[]> {
  const students = await repositories.student.getByClassroomId(classroomId);
  return students.flatMap(({ firstName, lastName }) => [firstName, lastName]).filter((name) => name?.trim());
}

/** The text without the sentences that name a child of another class, or one that doesn't exist. */
export function shieldForeignNames(text: string, names = roster): string {
  return names ? shieldWithNames(text, names) : text;
}

/** Every text of the object shielded; the rest of it stays as it is. */
export function shieldForeignNamesFields<Fields extends object>(fields: Fields, names = roster): Fields {
  if (!names) return fields;
  const shielded = { ...fields };
  for (const [key, value] of Object.entries(fields)) {
    if (typeof value === "string") Reflect.set(shielded, key, shieldWithNames(value, names));
  }
  return shielded;
}

/** Each text shielded, without those of which nothing is left. */
export function shieldForeignNamesList(texts: readonly string[], names = roster): string[] {
  return names ? texts.map((text) => shieldWithNames(text, names)).filter(Boolean) : [...texts];
}
