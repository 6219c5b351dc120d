import type { Classroom } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { archivedAtOf } from "@/store/rules/classrooms";

/**
 * The classroom on which nearly every screen works. It is read from the settings row at every call for now,
 * so a live query that asks for it runs again after each change of the settings.
 */
export async function getActiveClassroomId(): Promise<string | undefined> {
  return (await repositories.appSettings.getSettings())?.activeClassroomId;
}

export async function getActiveClassroom(): Promise<Classroom | undefined> {
  const id = await getActiveClassroomId();
  return (id && (await repositories.classroom.getById(id))) || undefined;
}

/** Current and archived ones. */
export function listClassrooms(): Promise<Classroom[]> {
  return repositories.classroom.getAll();
}

/** Makes a classroom the active one. */
export function adoptActiveClassroom(id: string): Promise<void> {
  const { appSettings, classroom } = repositories;
  return appSettings.inActiveClassroomTransaction(async () => {
    const settings = await appSettings.ensureSettings();
    await appSettings.update({ id: settings.id, activeClassroomId: id });
    for (const row of await classroom.getAll()) {
      const isActive = row.id === id;
      if (row.isActive !== isActive) await classroom.setLocalFields(row.id, { isActive });
    }
  });
}

/** One of an earlier school year, which may only be read. */
export function isArchivedClassroom(classroom: Classroom | null | undefined): boolean {
  return archivedAtOf(classroom) !== undefined;
}
