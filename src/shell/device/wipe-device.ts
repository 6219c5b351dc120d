import { type PhonePath, phoneFiles } from "@/platform/files";
import { isPhoneShell } from "@/platform/native";
import { waitForWorkers } from "@/platform/run-in-worker";
import { browserStorage, tabStorage } from "@/platform/storage";
import { db } from "@/store/core/db";
import { SHELL_CACHE_PREFIX } from "@/worker/cache-names";
import { type DeviceCarry, pickDeviceCarry, storeDeviceCarry } from "./device-carry";
import { announceDeviceWipe } from "./device-channel";

const KEPT_KEYS = ["theme", "dorvik-font-scale-offer-answered"];

/** What the teacher saved for herself lies in the documents folder and stays. */
const FOLDERS: readonly PhonePath[] = [
  { folder: "data", path: "asset-cache" },
  { folder: "cache", path: "exports" },
  { folder: "cache", path: "Dorvik" },
];

/** How long running workers may take: a backup of a full year lasts some seconds on a slow phone. */
const WORKERS_MS = 10_000;

const defaults = {
  database: db,
  storage: browserStorage,
  tabStorage,
  /** Missing on an address without encryption. */
  caches: globalThis.caches as CacheStorage | undefined,
  files: phoneFiles as Pick<typeof phoneFiles, "removeFolder">,
  deleteDatabase: (database: typeof db): PromiseLike<void> => database.delete(),
  timeLimitMs: 15_000,
  announce: announceDeviceWipe,
};

export type WipeOptions = Partial<typeof defaults>;

export type WipeResult =
  /** "db_blocked": the deletion waits for other tabs to be closed and can't be called off. All that is left to offer is a reload. */
  | { ok: false; error: "db_blocked" | "db_failed" }
  | {
      ok: true;
      report: { db: "deleted" | "cleared"; localRemoved: number; caches: number; fileDirs: number };
    };

/** Erases all that the application keeps on this device but a few settings, which the next start takes up. Never rejects. */
export async function wipeDevice(options: WipeOptions = {}): Promise<WipeResult> {
  const { storage, ...rest } = { ...defaults, ...options };
  const carry = await readCarry(rest.database);
  const database = await removeDatabase(rest);
  if (database === "db_blocked" || database === "db_failed") return { ok: false, error: database };

  const keys = storage.keys().filter((key) => !KEPT_KEYS.includes(key));
  const localRemoved = keys.filter((key) => storage.remove(key)).length;
  storeDeviceCarry(carry, storage);
  rest.tabStorage.clear();
  const caches = await removeCaches(rest.caches).catch(() => 0);
  const fileDirs = isPhoneShell() ? await removeFolders(rest.files) : 0;
  try {
    rest.announce();
  } catch {
    // The other tabs stay covered until they are loaded again.
  }
  return { ok: true, report: { db: database, localRemoved, caches, fileDirs } };
}

async function readCarry(database: typeof db): Promise<DeviceCarry> {
  try {
    if (!database.isOpen()) await database.open();
    return pickDeviceCarry(await database.appSettings.toCollection().first());
  } catch {
    return {};
  }
}

type DatabaseStep = Pick<typeof defaults, "database" | "deleteDatabase" | "timeLimitMs">;

async function removeDatabase({ database, deleteDatabase, timeLimitMs }: DatabaseStep) {
  // One that the deletion interrupts in its reading ends with the database still open, and Safari then never deletes it.
  await Promise.race([waitForWorkers(), new Promise((resolve) => setTimeout(resolve, WORKERS_MS))]);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<"db_blocked">((resolve) => {
    timer = setTimeout(resolve, timeLimitMs, "db_blocked");
  });
  try {
    return await Promise.race([deleteDatabase(database).then(() => "deleted" as const), limit]);
  } catch {
    return emptyDatabase(database).then(
      () => "cleared" as const,
      () => "db_failed" as const,
    );
  } finally {
    clearTimeout(timer);
  }
}

async function emptyDatabase(database: typeof db): Promise<void> {
  if (!database.isOpen()) await database.open();
  await database.transaction("rw", database.tables, () =>
    Promise.all(database.tables.map((table) => table.clear())),
  );
  database.close();
}

async function removeCaches(caches: CacheStorage | undefined): Promise<number> {
  let removed = 0;
  for (const name of (await caches?.keys()) ?? []) {
    if (!name.startsWith(SHELL_CACHE_PREFIX) && (await caches?.delete(name))) removed++;
  }
  return removed;
}

async function removeFolders(files: Pick<typeof phoneFiles, "removeFolder">): Promise<number> {
  const removals = await Promise.allSettled(FOLDERS.map((folder) => files.removeFolder(folder)));
  return removals.filter(({ status }) => status === "fulfilled").length;
}
