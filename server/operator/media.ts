import { createHash } from "node:crypto";
import { existsSync, statSync } from "node:fs";
import { rm } from "node:fs/promises";
import { basename, join } from "node:path";
import { StartError } from "../errors";
import { fileTypeOf, idOf, KNOWN_ENDINGS, keepFile } from "../media/files";
import {
  enter,
  mediaFolderOf,
  type Publication,
  readRegistry,
  type Source,
  writeRegistry,
} from "../media/registry";
import { isWebAddress } from "../settings";
import type { Command, OperatorCommand } from "./command";
import { readArguments } from "./options";

export const media: OperatorCommand = {
  name: "media",
  help: `  node dist/server/operator.js media --grade 3 [--grade 4] [--description "…"] karbarg.pdf film.mp4
      Publishes pictures, films, sounds, PDF files and interactive exams (.html). A file's name without its
      ending is the id by which lesson plans name it. An id that is published again gets the new file.

  node dist/server/operator.js media --id film-ab --external "…" [--audio] [--grade 3] [--description "…"]
      Publishes a film of another host, by its address or embed code, or a sound by its address.

  node dist/server/operator.js media [--id film-ab --remove]
      Lists what is published, or takes an entry out.`,
  read,
};

function read(args: string[]): Command {
  if (args.length === 0) return list;
  const { values, positionals: files } = readArguments(args, {
    grade: { type: "string", multiple: true },
    description: { type: "string" },
    id: { type: "string" },
    external: { type: "string" },
    audio: { type: "boolean", default: false },
    remove: { type: "boolean", default: false },
  });
  const { grade, id = "", external, audio, remove } = values;
  const areFiles = !remove && external === undefined;
  const isEmbedCode = external?.trim().startsWith("<") ?? false;

  const rules: [isBroken: boolean, sentence: string][] = [
    [!(grade ?? []).every(isGrade), "--grade must be a number from 1 to 12."],
    [areFiles && !grade, "--grade is missing."],
    [areFiles && files.length === 0, "No file is named."],
    [areFiles && (id !== "" || audio), "--id and --audio belong to --external: a file's name says both."],
    [!areFiles && !isId(id), `--id must name the entry, with ${ID_SIGNS} only.`],
    [!areFiles && files.length > 0, `Files have a command of their own: ${files.join(", ")}`],
    [remove && external !== undefined, "--remove and --external don't go together."],
    [
      external !== undefined && !isEmbedCode && !isWebAddress(external.trim()),
      "--external must be an embed code or an address that begins with https:// or http://.",
    ],
    [isEmbedCode && audio, "A sound needs the address of its file: an embed code is shown as a film."],
  ];
  const mistakes = rules.filter(([isBroken]) => isBroken).map(([, sentence]) => sentence);
  if (areFiles) mistakes.push(...files.flatMap((file) => mistakesOf(file, files)));
  if (mistakes.length > 0) throw new StartError(mistakes.join("\n"));

  if (remove) return takeOut(id);
  const details = { grades: grade?.map(Number), description: values.description?.trim() };
  return external === undefined
    ? publishFiles(files, details)
    : publishAddress(id, external.trim(), audio, details);
}

const ID_SIGNS = 'Latin letters, digits, "-", "_" and "."';
const isId = (text: string) => /^[\w.-]+$/.test(text);
const isGrade = (text: string) => /^([1-9]|1[0-2])$/.test(text);

function mistakesOf(file: string, files: readonly string[]): string[] {
  const found = statSync(file, { throwIfNoEntry: false });
  if (!found?.isFile()) return [`${file} isn't a file.`];
  const rules: [isBroken: boolean, sentence: string][] = [
    [found.size === 0, "is empty."],
    [!fileTypeOf(file), `has none of the endings that phones can show: ${KNOWN_ENDINGS}.`],
    [!isId(idOf(file)), `can't be named by a plan: its name may hold ${ID_SIGNS} only.`],
    [files.filter((other) => idOf(other) === idOf(file)).length > 1, "shares its name with another file."],
  ];
  return rules.filter(([isBroken]) => isBroken).map(([, sentence]) => `${file} ${sentence}`);
}

type Details = Pick<Publication, "grades" | "description">;

function publishFiles(files: readonly string[], details: Details): Command {
  return async ({ dataDir }) => {
    const folder = openFolder(dataDir);
    const publications: Publication[] = [];
    for (const file of files)
      publications.push({ id: idOf(file), source: await keepFile(folder, file), ...details });
    enter(folder, publications);
    return `Published, to be named in plans as ${publications.map(({ id }) => id).join(", ")}.`;
  };
}

function publishAddress(id: string, externalUrl: string, isSound: boolean, details: Details): Command {
  return async ({ dataDir }) => {
    const source: Source = {
      type: isSound ? "external_audio" : "external_video",
      hash: createHash("sha256").update(externalUrl).digest("hex"),
      storageKey: "",
      mimeType: "",
      sizeBytes: 0,
      externalUrl,
    };
    enter(openFolder(dataDir), [{ id, source, ...details }]);
    return `Published, to be named in plans as ${id}.`;
  };
}

/** The file goes too, unless another entry names it: whoever takes a picture back wants it gone. */
function takeOut(id: string): Command {
  return async ({ dataDir }) => {
    const folder = openFolder(dataDir);
    const assets = readRegistry(folder);
    const removed = assets.find((asset) => asset.id === id);
    if (!removed) throw new StartError(`There is no entry ${id}.`);
    const left = assets.filter((asset) => asset !== removed);
    writeRegistry(folder, left);
    if (removed.storageKey && !left.some(({ storageKey }) => storageKey === removed.storageKey))
      await rm(join(folder, "assets", basename(removed.storageKey)), { force: true });
    return `${id} is taken out.`;
  };
}

const list: Command = async ({ dataDir }) => {
  const lines = readRegistry(openFolder(dataDir)).map(({ id, type, grades, sizeBytes, description }) =>
    [
      id,
      type,
      grades.length > 0 && `grade ${grades.join(", ")}`,
      sizeBytes > 0 && `${Math.ceil(sizeBytes / 1024)} KB`,
      description,
    ]
      .filter(Boolean)
      .join(" · "),
  );
  return lines.join("\n") || "Nothing is published yet.";
};

function openFolder(dataDir: string): string {
  const folder = mediaFolderOf(dataDir);
  if (existsSync(folder)) return folder;
  throw new StartError(`${dataDir} holds no media yet: the server brings the first ones when it starts.`);
}
