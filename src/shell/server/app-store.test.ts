import { expect, test } from "vitest";
import { installPhone } from "@/testing/fake-phone";
import { getInstallSource, openBazaarPage } from "./app-store";

test("the source of the installation is asked once", async () => {
  const { installSource } = installPhone().plugins.DorvikStore;
  installSource.mockResolvedValue({ source: "bazaar" });
  expect(await Promise.all([getInstallSource(), getInstallSource()])).toEqual(["bazaar", "bazaar"]);
  expect(installSource).toHaveBeenCalledOnce();
});

test.each([
  ["bazaar_not_installed", "bazaar_not_installed"],
  ["E_42", "failed"],
])("the store's failure %s is told as %s", async (code, error) => {
  const { openStorePage } = installPhone().plugins.DorvikStore;
  openStorePage.mockRejectedValue(Object.assign(new Error("no store"), { code }));
  expect(await openBazaarPage()).toEqual({ ok: false, error, message: "no store" });
});
