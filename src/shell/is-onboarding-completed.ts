import { repositories } from "@/store/repositories/repositories";

/** Rejects where the settings can't be read: nobody knows then whether this is a first start. */
export async function isOnboardingCompleted(): Promise<boolean> {
  return (await repositories.appSettings.getSettings())?.onboardingCompleted === true;
}
