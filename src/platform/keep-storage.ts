/**
 * Asks the browser not to throw the records away when the phone's storage is full, or when the application wasn't
 * opened for a week. Some browsers decide by themselves, others ask the teacher.
 */
export async function keepStorage(): Promise<void> {
  const { storage } = navigator;
  // Both are missing on plain http and in older browsers.
  if (!storage?.persist || (await storage.persisted())) return;
  await storage.persist();
}
