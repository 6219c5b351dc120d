import Dexie from "dexie";
import { tabChannel } from "@/platform/broadcast";
import { createListeners } from "@/platform/listeners";
import { db } from "@/store/core/db";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Classroom } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { refreshArchiveLock } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { archivedAtOf, compareClassrooms } from "@/store/rules/classrooms";

/*
 * The classroom on which nearly every screen works. Each tab keeps its own in memory and stores the latest choice
 * for the next start. The list of classrooms follows the database; which one is active changes only here.
 */

export interface ActiveClassroomSnapshot {
  activeClassroomId: string | undefined;
  classroom: Classroom | undefined;
  /** Current and archived ones. */
  classrooms: readonly Classroom[];
  /** Until this holds nobody knows whether there is any classroom. */
  isHydrated: boolean;
}

const nothing: ActiveClassroomSnapshot = {
  activeClassroomId: undefined,
  classroom: undefined,
  classrooms: [],
  isHydrated: false,
};

let activeId: string | undefined;
let snapshot = nothing;
let generation = 0;
let loading: Promise<void> | undefined;
let isHydrating = false;
/** Screens see a change whole, the new list and the new choice together. */
let isChanging = false;
let lastChange: Promise<unknown> = Promise.resolve();

const listeners = createListeners();
const cacheResets = createListeners();
const otherTabs = tabChannel("dorvik-classrooms");

const classroomList = createLiveQueryStore<readonly Classroom[]>({
  fetch: listClassrooms,
  fallback: [],
  fingerprint: JSON.stringify,
  errorMessage: String,
});

/** A live query of its own: the screen that happens to ask first must not watch the settings from then on. */
const storedChoice = createLiveQueryStore<string | undefined>({
  fetch: async () =>
    (await repositories.appSettings.getSettings())?.activeClassroomId ??
    (await repositories.classroom.getActive())?.id,
  fallback: undefined,
  fingerprint: (id) => id,
  errorMessage: String,
});

/**
 * Answers from memory, inside a live query or a transaction too. The id of a classroom that was just deleted stays
 * until `reconcileActiveClassroomAfterSync` has run.
 */
export function getActiveClassroomId(): Promise<string | undefined> {
  return Dexie.Promise.resolve(load()).then(() => activeId);
}

export async function getActiveClassroom(): Promise<Classroom | undefined> {
  const id = await getActiveClassroomId();
  return (id && (await repositories.classroom.getById(id))) || undefined;
}

/** For what can't be done without one: the refusal is a sentence for the teacher. */
export async function requireActiveClassroomId(): Promise<string> {
  const id = await getActiveClassroomId();
  if (!id) throw new TeacherError("کلاس فعال یافت نشد");
  return id;
}

export async function requireActiveClassroom(): Promise<Classroom> {
  const classroom = await repositories.classroom.getById(await requireActiveClassroomId());
  if (!classroom) throw new TeacherError("کلاس یافت نشد");
  return classroom;
}

/** Current and archived ones, in the order in which every screen shows them. */
export async function listClassrooms(): Promise<Classroom[]> {
  return (await repositories.classroom.getAll()).sort(compareClassrooms);
}

/** One of an earlier school year, which may only be read. */
export function isArchivedClassroom(
  classroom: Pick<Classroom, "archivedAt"> | null | undefined,
): classroom is Classroom {
  return archivedAtOf(classroom) !== undefined;
}

/** Each list in the order in which every screen shows it. */
export function partitionClassrooms(classrooms: readonly Classroom[]): {
  current: Classroom[];
  archived: Classroom[];
} {
  const ordered = [...classrooms].sort(compareClassrooms);
  return {
    current: ordered.filter((classroom) => !isArchivedClassroom(classroom)),
    archived: ordered.filter(isArchivedClassroom),
  };
}

/** Whether there is a choice to offer. */
export function shouldShowClassroomSwitcher(count: number): boolean {
  return count > 1;
}

/** For a module that keeps data of the active classroom between screens: `reset` runs whenever another one takes its place. */
export function registerClassroomScopedCache(reset: () => void): void {
  cacheResets.add(reset);
}

/** Called after every change of the snapshot or of the switch generation. */
export const subscribeActiveClassroom = listeners.add;

export function getActiveClassroomSnapshot(): ActiveClassroomSnapshot {
  return snapshot;
}

export function getActiveClassroomServerSnapshot(): ActiveClassroomSnapshot {
  return nothing;
}

/** Another number whenever another classroom has become the active one. */
export function getClassroomSwitchGeneration(): number {
  return generation;
}

/** The first call starts loading; later ones do nothing. */
export function ensureActiveClassroomHydrated(): void {
  if (isHydrating) return;
  isHydrating = true;
  hydrate().catch(() => {
    // The next screen tries again; until then nobody claims that there is no classroom.
    isHydrating = false;
  });
}

/** The teacher's own switch. */
export async function switchActiveClassroom(id: string): Promise<void> {
  await inTurn(() =>
    activate((classrooms) => {
      const chosen = classroomOf(classrooms, id);
      if (!chosen) throw new Error(`There is no classroom ${id}.`);
      return chosen;
    }),
  );
}

/** Makes a classroom the active one after it was set up, restored or accepted. */
export async function adoptActiveClassroom(id: string): Promise<void> {
  await refreshArchiveLock(db);
  await switchActiveClassroom(id);
  otherTabs.post({ type: "changed" });
}

/** Reads the classrooms anew. */
export async function refreshActiveClassroomStore(): Promise<void> {
  await refreshArchiveLock(db);
  await load();
  await classroomList.refresh();
  otherTabs.post({ type: "changed" });
}

/** To be called when classrooms may have been deleted. Gives the classroom that took the place of a vanished active one. */
export async function reconcileActiveClassroomAfterSync(): Promise<
  Pick<Classroom, "id" | "name"> | undefined
> {
  const successor = await reconcile();
  otherTabs.post({ type: "changed" });
  return successor;
}

/** Starts over from what is stored, as a new page does: for whoever replaces the whole database. */
export function restartActiveClassroomStore(): Promise<void> {
  return inTurn(async () => {
    if (!loading) return;
    await loading.catch(() => undefined);
    const before = activeId;
    classroomList.release();
    loading = undefined;
    isHydrating = false;
    if (listeners.size === 0) {
      snapshot = nothing;
      return;
    }
    await load();
    publish(activeId !== before);
  });
}

function load(): Promise<void> {
  loading ??= readStored().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function readStored(): Promise<void> {
  await Promise.all([classroomList.hydrate(), storedChoice.hydrate()]);
  const { data, error } = storedChoice.getSnapshot();
  storedChoice.release();
  const failure = error ?? classroomList.getSnapshot().error;
  if (failure) {
    classroomList.release();
    throw new Error(failure);
  }
  activeId = data;
}

async function hydrate(): Promise<void> {
  await load();
  if (classroomOf(classroomList.getSnapshot().data, activeId)) publish();
  else await reconcile();
}

async function reconcile(): Promise<Pick<Classroom, "id" | "name"> | undefined> {
  await refreshArchiveLock(db);
  return inTurn(async () => {
    await load();
    if (activeId && (await repositories.classroom.getById(activeId))) {
      await classroomList.refresh();
      publish();
      return undefined;
    }
    const hasVanished = activeId !== undefined;
    const successor = await activate((classrooms, lastChosenId) => {
      const { current, archived } = partitionClassrooms(classrooms);
      return classroomOf(current, lastChosenId) ?? current[0] ?? archived[0];
    });
    return hasVanished && successor ? { id: successor.id, name: successor.name } : undefined;
  });
}

/** One change after the other: memory and database must agree on the last one. */
function inTurn<Result>(change: () => Promise<Result>): Promise<Result> {
  const result = lastChange.then(change);
  lastChange = result.catch(() => undefined);
  return result;
}

type Choice = (classrooms: Classroom[], lastChosenId: string | undefined) => Classroom | undefined;

async function activate(choose: Choice): Promise<Classroom | undefined> {
  await load();
  const before = activeId;
  isChanging = true;
  try {
    const chosen = await storeChoice(choose);
    await classroomList.refresh();
    activeId = chosen?.id;
    return chosen;
  } finally {
    isChanging = false;
    publish(activeId !== before);
  }
}

function storeChoice(choose: Choice): Promise<Classroom | undefined> {
  const { appSettings, classroom } = repositories;
  return appSettings.inActiveClassroomTransaction(async () => {
    const [classrooms, stored] = await Promise.all([classroom.getAll(), appSettings.getSettings()]);
    const chosen = choose(classrooms, stored?.activeClassroomId);
    const settings = stored ?? (chosen && (await appSettings.ensureSettings()));
    const isNews = settings && settings.activeClassroomId !== chosen?.id;
    // She waits for it: what doesn't build on each other is written together.
    await Promise.all([
      isNews && appSettings.patch({ activeClassroomId: chosen?.id }),
      ...classrooms
        .filter((row) => row.isActive !== (row === chosen))
        .map((row) => classroom.setLocalFields(row.id, { isActive: row === chosen })),
    ]);
    return chosen;
  });
}

function publish(isOtherClassroom = false): void {
  const { data, error, isLoading } = classroomList.getSnapshot();
  if (isLoading) return;
  // A failed read must not look like a teacher without classrooms.
  const classrooms = error ? snapshot.classrooms : data;
  if (snapshot.isHydrated && !isOtherClassroom && classrooms === snapshot.classrooms) return;
  const activeClassroomId = activeId;
  const classroom = classroomOf(classrooms, activeClassroomId);
  // Another tab may have taken a classroom out of the archive. Where the lock can't be read, nothing can be written.
  if (snapshot.isHydrated && archivedIdsOf(classrooms) !== archivedIdsOf(snapshot.classrooms))
    refreshArchiveLock(db).catch(() => undefined);
  snapshot = { activeClassroomId, classroom, classrooms, isHydrated: true };
  if (isOtherClassroom) {
    generation += 1;
    cacheResets.tell();
  }
  listeners.tell();
}

function classroomOf(classrooms: readonly Classroom[], id: string | undefined): Classroom | undefined {
  return classrooms.find((classroom) => classroom.id === id);
}

classroomList.subscribe(() => {
  if (snapshot.isHydrated && !isChanging) publish();
});

function archivedIdsOf(classrooms: readonly Classroom[]): string {
  return String(partitionClassrooms(classrooms).archived.map(({ id }) => id));
}

otherTabs.listen(() => {
  if (snapshot.isHydrated) void reconcile();
});
