import { expect, onTestFinished, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { catchDownloads } from "@/testing/downloads";
import { installPhone } from "@/testing/fake-phone";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { validateBackup } from "./backup-payload";
import { preReplaceFileName, saveBackupBeforeReplace } from "./save-before-replace";

freshDatabase();

const NAME = "dorvik-before-account-data-1405-08-18-080509.json";
const neverAsked = () => Promise.reject(new Error("A phone needs no question."));

test("a phone keeps the whole backup in its documents", async () => {
  fixClock("2026-11-09T08:05:09+03:30");
  const phone = installPhone();
  await seedStudents(await seedClassroom(), 3);
  expect(await saveBackupBeforeReplace({ confirmWebDownload: neverAsked })).toEqual({
    ok: true,
    location: "Documents/Dorvik",
    name: NAME,
  });
  const saved = JSON.parse(phone.readText(`documents/Dorvik/${NAME}`));
  expect(validateBackup(saved)).toBe(true);
  expect(saved.data.students).toHaveLength(3);
});

test.each([
  ["that takes nothing", "writeFile"],
  ["that can't read it again", "readFile"],
] as const)("a phone %s has saved nothing", async (_, method) => {
  const phone = installPhone();
  phone.plugins.Filesystem[method].mockRejectedValue(new Error("refused"));
  const result = await saveBackupBeforeReplace({ confirmWebDownload: neverAsked });
  expect(result).toEqual({ ok: false, reason: "failed" });
});

test("what reads back otherwise than written is no backup", async () => {
  const phone = installPhone();
  phone.plugins.Filesystem.readFile.mockResolvedValue({ data: btoa("{}") });
  const result = await saveBackupBeforeReplace({ confirmWebDownload: neverAsked });
  expect(result).toEqual({ ok: false, reason: "failed" });
});

test("in a browser the teacher says whether the file has arrived", async () => {
  const downloads = catchDownloads();
  const fileName = (time: Date) => preReplaceFileName(time).replace("account-data", "logout");
  fixClock("2026-11-09T08:05:09+03:30");
  const confirmWebDownload = vi.fn().mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  const name = NAME.replace("account-data", "logout");
  expect(await saveBackupBeforeReplace({ confirmWebDownload, fileName })).toEqual({
    ok: true,
    location: "download",
    name,
  });
  expect(confirmWebDownload).toHaveBeenCalledWith(name);
  expect(await saveBackupBeforeReplace({ confirmWebDownload, fileName })).toEqual({
    ok: false,
    reason: "cancelled",
  });
  expect(downloads[0]?.name).toBe(name);
});

test("records that can't be read are not replaced", async () => {
  vi.stubGlobal("Worker", undefined);
  onTestFinished(() => void vi.unstubAllGlobals());
  const table = vi.spyOn(db, "table").mockImplementation(() => {
    throw new Error("unreadable");
  });
  onTestFinished(() => table.mockRestore());
  expect(await saveBackupBeforeReplace({ confirmWebDownload: neverAsked })).toEqual({
    ok: false,
    reason: "failed",
  });
});
