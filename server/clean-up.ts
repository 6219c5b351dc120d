import { forgetOldAiRequests } from "./ai/requests";
import { tidyBackups } from "./backup/backups";
import { forgetOldCodes } from "./calls/sign-in";
import { logFailure } from "./errors";
import { removeMediaDrafts } from "./media/first-files";
import type { Services } from "./services";
import { forgetLongWithdrawn, forgetOldAnswers } from "./sync/withdrawal";

const DAY = 24 * 60 * 60 * 1000;

/** What expires: a function for each subject, to be run as often as one likes. */
const CHORES: readonly ((services: Services) => Promise<unknown>)[] = [
  forgetOldCodes,
  forgetOldAnswers,
  forgetLongWithdrawn,
  forgetOldAiRequests,
  tidyBackups,
  removeMediaDrafts,
  settleDatabase,
];

/** Last, for the others delete. */
function settleDatabase({ database }: Services) {
  return database.settle();
}

/** A chore that fails keeps no other from its work, and gets its next chance on the next day. */
export async function cleanUp(services: Services, chores = CHORES) {
  for (const chore of chores) {
    try {
      await chore(services);
    } catch (error) {
      logFailure(`Clean-up "${chore.name}" failed`, error);
    }
  }
}

/** Cleans up now and then daily. Gives what ends it, once the chore at hand is done. */
export function cleanUpDaily(services: Services): () => Promise<void> {
  let running = cleanUp(services);
  const timer = setInterval(() => {
    running = running.then(() => cleanUp(services));
  }, DAY);
  return () => {
    clearInterval(timer);
    return running;
  };
}
