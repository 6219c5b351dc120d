import { expect, test } from "vitest";
import { installPhone } from "@/testing/fake-phone";
import { phoneFiles } from "./files";

test("texts and bytes arrive unchanged in their folders", async () => {
  const phone = installPhone();
  await phoneFiles.write({ folder: "documents", path: "Dorvik/list.csv" }, { text: "\uFEFFنام,نمره" });
  await phoneFiles.write({ folder: "data", path: "asset-cache/a.mp4" }, { base64: btoa("first") });
  await phoneFiles.append({ folder: "data", path: "asset-cache/a.mp4" }, btoa("second"));
  await phoneFiles.copy(
    { folder: "data", path: "asset-cache/a.mp4" },
    { folder: "cache", path: "exports/film.mp4" },
  );
  expect(phone.readText("documents/Dorvik/list.csv")).toBe("\uFEFFنام,نمره");
  expect(phone.readText("cache/exports/film.mp4")).toBe("firstsecond");
});

test("a long text goes to the phone and comes back in pieces that cut no character", async () => {
  const phone = installPhone();
  const backup = { folder: "documents", path: "Dorvik/backup.json" } as const;
  const text = `\uFEFFا${"🙂".repeat(600_000)}`;
  await phoneFiles.write(backup, { text });
  expect(phone.plugins.Filesystem.appendFile).toHaveBeenCalled();
  expect((await phoneFiles.read(backup)) === text).toBe(true);

  phone.plugins.Filesystem.appendFile.mockRejectedValue(new Error("No space left"));
  await expect(phoneFiles.write(backup, { text })).rejects.toThrow("No space left");
  expect(phone.files.size).toBe(0);
});

test("removes a file, or a folder with everything in it", async () => {
  const phone = installPhone();
  for (const path of ["exports/a.pdf", "exports/b.pdf", "Dorvik/c.pdf", "d.pdf"]) {
    await phoneFiles.write({ folder: "cache", path }, { base64: "" });
  }
  await phoneFiles.remove({ folder: "cache", path: "d.pdf" });
  await phoneFiles.removeFolder({ folder: "cache", path: "exports" });
  expect([...phone.files.keys()]).toEqual(["cache/Dorvik/c.pdf"]);
  await expect(phoneFiles.removeFolder({ folder: "cache", path: "exports" })).rejects.toThrow();
});

test("gives one address for other plugins and one for the page", async () => {
  installPhone();
  const film = { folder: "data", path: "asset-cache/a.mp4" } as const;
  expect(await phoneFiles.address(film)).toMatch(/^file:.*asset-cache\/a\.mp4$/);
  expect(await phoneFiles.webAddress(film)).toMatch(/^https:.*asset-cache\/a\.mp4$/);
});
