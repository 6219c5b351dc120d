import { getActiveClassroomId, registerClassroomScopedCache } from "@/shell/classroom/active-classroom";
import { repositories } from "@/store/repositories/repositories";
import { shieldWithNames } from "./name-shield";

/** Undefined while no roster is known: then nobody can be taken for a stranger. */
let roster: readonly string[] | undefined;

registerClassroomScopedCache(() => {
  roster = undefined;
});

/** To be called before each request: the functions below then know the students of the active classroom. Never rejects. */
export async function loadRosterNames(): Promise<void> {
  const read = async () => {
    const classroomId = await getActiveClassroomId();
    const names = classroomId && (await namesOfClassroom(classroomId));
    // She may have switched meanwhile.
    return names && classroomId === (await getActiveClassroomId()) ? names : undefined;
  };
  roster = await read().catch(() => undefined);
}

/** The first and the last names of the students, each as a text of its own. */
export async function namesOfClassroom(classroomId: string): Promise<string[]> {
  const students = await repositories.student.getByClassroomId(classroomId);
  return students.flatMap(({ firstName, lastName }) => [firstName, lastName]).filter((name) => name?.trim());
}

/** The text without the sentences that name a child of another class, or one that doesn't exist. */
export function shieldForeignNames(text: string): string {
  return roster ? shieldWithNames(text, roster) : text;
}

/** Every text of the object shielded; the rest of it stays as it is. */
export function shieldForeignNamesFields<Fields extends object>(fields: Fields): Fields {
  if (!roster) return fields;
  const shielded = { ...fields };
  for (const [key, value] of Object.entries(fields)) {
    if (typeof value === "string") Reflect.set(shielded, key, shieldForeignNames(value));
  }
  return shielded;
}

/** Each text shielded, without those of which nothing is left. */
export function shieldForeignNamesList(texts: readonly string[]): string[] {
  return roster ? texts.map(shieldForeignNames).filter(Boolean) : [...texts];
}
