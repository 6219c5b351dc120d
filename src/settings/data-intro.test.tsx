import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { NOTICE_VERSION } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { SyncPrivacySection } from "@/sync/account/sync-privacy-section";
import { freshDatabase } from "@/testing/database";
import { render } from "@/testing/render";
import { Section as DataIntro } from "./sections/data/data-intro";

freshDatabase();

test("nobody reads that her records are on the server once the account was deleted from another phone", async () => {
  await repositories.appSettings.ensureSettings();
  await repositories.appSettings.patch({
    phone: "09120000000",
    deviceToken: "token",
    syncNoticeAckVersion: NOTICE_VERSION,
  });
  render(
    <>
      <DataIntro />
      <SyncPrivacySection />
    </>,
  );
  const withdraw = page.getByRole("button", { name: "پس گرفتن نگهداری روی سرور" });
  await expect.element(page.getByText(/^اطلاعاتت خودکار روی سرور/)).toBeVisible();
  await expect.element(withdraw).toBeVisible();

  patchSyncStatus({ phase: "stopped", reason: "account_deleted" });
  await expect.element(page.getByText(/^اطلاعاتت روی همین گوشی است/)).toBeVisible();
  await expect.element(withdraw).not.toBeInTheDocument();
});
