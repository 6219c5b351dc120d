import { expect, test } from "vitest";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { listServerAddresses, rememberServerAddress } from "./server-addresses";

freshDatabase();
const settings = repositories.appSettings;
const own = `${location.origin}/api`;
const moved = ["https://new/api", "http://localhost:3000/api", own];
const unsound = ["http://new/api", "javascript:alert(1)", "ftp://new/api", "new/api", "", 7, null];

test("the address that answered last comes first, those that the server named next, each once", async () => {
  expect(await listServerAddresses()).toEqual([own]);
  const { id } = await settings.ensureSettings();
  await settings.update({ id, apiBaseUrl: "https://new/api", apiEndpoints: ["http://new/api", ...moved] });
  expect(await listServerAddresses()).toEqual(moved);
});

test("the server can move its clients, but only to sound addresses", async () => {
  await rememberServerAddress(own, moved);
  expect(await settings.getSettings()).toBeNull();
  await settings.ensureSettings();

  await rememberServerAddress(own, [...unsound, ...moved]);
  const stored = await settings.getSettings();
  expect(stored).toMatchObject({ apiBaseUrl: own, apiEndpoints: moved });
  for (const nothingNew of [moved, undefined, [], unsound, "https://new"]) {
    await rememberServerAddress(own, nothingNew);
  }
  expect(await settings.getSettings()).toEqual(stored);
  await rememberServerAddress("https://new/api", []);
  expect(await settings.getSettings()).toMatchObject({ apiBaseUrl: "https://new/api", apiEndpoints: moved });
});
