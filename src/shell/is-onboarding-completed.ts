import { repositories } from "@/store/repositories/repositories";

/** Settings that can't be read count as those of a first start. */
export async function isOnboardingCompleted(): Promise<boolean> {
  try {
    return (await repositories.appSettings.getSettings())?.onboardingCompleted === true;
  } catch {
    return false;
  }
}
