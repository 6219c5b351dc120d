import { chmodSync, existsSync, mkdirSync, readdirSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { mediaFolderOf, readRegistry, writeRegistry } from "../media/registry";
import { operate } from "../testing/operate";
import { startTestServer, temporaryFolder } from "../testing/test-server";
import { readCommand } from "./commands";

async function openShop() {
  const server = await startTestServer();
  const folder = mediaFolderOf(server.dataDir);
  mkdirSync(folder);
  writeRegistry(folder, []);
  const files = temporaryFolder();
  return {
    folder,
    operate: (...args: string[]) => operate(server, "media", ...args),
    entries: () => readRegistry(folder),
    kept: () => readdirSync(join(folder, "assets")),
    file(name: string, text: string) {
      writeFileSync(join(files, name), text);
      return join(files, name);
    },
  };
}

test("a file that is published again keeps its place, its description and its old bytes for pages that still know them", async () => {
  const { operate, entries, kept, file } = await openShop();
  await operate(
    "--grade",
    "3",
    "--grade",
    "4",
    "--description",
    "آب",
    file("ab.JPG", "old"),
    file("azmoon.html", "exam"),
  );
  await operate("--grade", "5", file("ab.png", "new"));
  expect(entries()).toMatchObject([
    { id: "ab", type: "image", mimeType: "image/png", sizeBytes: 3, grades: [5], description: "آب" },
    { id: "azmoon", type: "interactive", grades: [3, 4] },
  ]);
  expect(kept()).toHaveLength(3);
  expect(await operate()).toBe(
    "ab · image · grade 5 · 1 KB · آب\nazmoon · interactive · grade 3, 4 · 1 KB · آب",
  );
});

test("the server may read what was published, whoever did it under whatever rights", async () => {
  const { operate, folder, file } = await openShop();
  const picture = file("ab.png", "picture");
  chmodSync(picture, 0o600);
  const umask = process.umask(0o077);
  await operate("--grade", "3", picture);
  process.umask(umask);
  const rights = [
    "registry.json",
    "assets",
    ...readdirSync(join(folder, "assets")).map((name) => `assets/${name}`),
  ];
  expect(rights.map((name) => (statSync(join(folder, name)).mode & 0o777).toString(8))).toEqual([
    "644",
    "755",
    "644",
  ]);
});

test("an address of another host is published, and the file that its id had stays out of the entry", async () => {
  const { operate, entries, file } = await openShop();
  await operate("--grade", "3", file("film-ab.mp4", "film"));
  await operate("--id", "film-ab", "--external", " <iframe src='https://film.example.org/1'></iframe>");
  await operate("--id", "shenidan", "--external", "https://film.example.org/1.mp3", "--audio");
  expect(entries()).toMatchObject([
    {
      id: "film-ab",
      type: "external_video",
      storageKey: "",
      grades: [3],
      externalUrl: expect.stringMatching(/^<iframe/),
    },
    { id: "shenidan", type: "external_audio", externalUrl: "https://film.example.org/1.mp3" },
  ]);
  await operate("--grade", "3", file("film-ab.mp4", "film"));
  expect(entries()[0]).not.toHaveProperty("externalUrl");
});

test("what is taken out is gone, but for a file that another entry names", async () => {
  const { operate, entries, kept, file } = await openShop();
  await operate("--grade", "3", file("a.png", "same"), file("b.png", "same"));
  await operate("--id", "a", "--remove");
  expect(kept()).toHaveLength(1);
  await operate("--id", "b", "--remove");
  expect(kept()).toEqual([]);
  expect(entries()).toEqual([]);
  await expect(operate("--id", "b", "--remove")).rejects.toThrow("no entry b");
});

test("all mistakes are told at once, and nothing is published", async () => {
  const { operate, entries, file } = await openShop();
  const files = [
    file("a.png", "a"),
    file("a.pdf", "b"),
    file("آب.png", "c"),
    file("d.docx", "d"),
    file("e.png", ""),
  ];
  await expect(operate("--grade", "13", ...files, "f.png")).rejects.toThrow(
    /--grade must[\s\S]*a\.png shares its name[\s\S]*a\.pdf shares[\s\S]*آب\.png can't be named[\s\S]*d\.docx has none[\s\S]*e\.png is empty[\s\S]*f\.png isn't a file/,
  );
  expect(entries()).toEqual([]);
});

test.each([
  ["a file without its grade", ["a.png"], /--grade is missing/],
  ["a grade without a file", ["--grade", "3"], /No file/],
  [
    "an address that would run as a script",
    ["--id", "a", "--external", "javascript:alert(1)"],
    /--external must/,
  ],
  ["an address without an id", ["--external", "https://example.org/a.mp4"], /--id must/],
  ["an embed code as a sound", ["--id", "a", "--external", "<iframe>", "--audio"], /address of its file/],
  ["files to be removed", ["--id", "a", "--remove", "a.png"], /command of their own/],
])("%s is refused", (_, args, message) => {
  expect(() => readCommand(["media", ...args])).toThrow(message);
});

test("a folder without a server's media isn't given any", async () => {
  const server = await startTestServer();
  await expect(operate(server, "media")).rejects.toThrow("no media yet");
  expect(existsSync(mediaFolderOf(server.dataDir))).toBe(false);
});
