import { useWrite } from "@/shell/use-write";
import { settingsService } from "./settings-service";

/** The backup that the teacher keeps herself. `showSuccess` tells her where it went. */
export function useBackupFile(showSuccess: (text: string) => void) {
  const making = useWrite();
  const restoring = useWrite();

  function clearFileError() {
    making.clearError();
    restoring.clearError();
  }

  return {
    isBackingUp: making.isBusy,
    isRestoring: restoring.isBusy,
    fileError: making.error ?? restoring.error,
    clearFileError,

    async backup(): Promise<void> {
      clearFileError();
      await making.run(
        async () => showSuccess(await settingsService.exportBackup()),
        () => "خطا در ایجاد پشتیبان",
      );
    },
    async restore(file: File): Promise<void> {
      clearFileError();
      if (await restoring.run(() => settingsService.importBackup(file), "خطا در بازیابی اطلاعات"))
        location.reload();
    },
  };
}
