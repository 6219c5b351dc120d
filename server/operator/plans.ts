import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { readCurriculum } from "../content/curriculum";
import type { Remark, TextFile } from "../content/plan-file";
import { StartError } from "../errors";
import type { Command, OperatorCommand } from "./command";
import { number, readOptions, required } from "./options";

export const plans: OperatorCommand = {
  name: "plans",
  help: `  node dist/server/operator.js plans --grade 3 --folder plans/3 --check
      Checks the lesson plans of a grade, 1 to 6, and lists all mistakes at once.`,
  read,
};

function read(args: string[]): Command | string {
  const options = readOptions(args, {
    grade: { type: "string" },
    folder: { type: "string" },
    check: { type: "boolean" },
  });
  const grade = number("grade", required("grade", options.grade)) ?? 0;
  if (grade > 6) throw new StartError("--grade must be from 1 to 6: the others have no lesson plans.");
  const curriculum = readCurriculum(grade, readFolder(required("folder", options.folder)));
  const { topics, mistakes, warnings } = curriculum;
  if (mistakes.length) throw new StartError(listOf("Nothing can be published. To be mended:", mistakes));
  const advice = warnings.length ? `\n\n${listOf("Could be better:", warnings)}` : "";
  const count = topics.filter(({ isPlanAvailable }) => isPlanAvailable).length;
  if (options.check) return `No mistakes. Topics: ${topics.length}, with a plan: ${count}.${advice}`;
  throw new StartError("For now plans can only be checked: add --check.");
}

function readFolder(folder: string): TextFile[] {
  const names = namesIn(folder).filter((name) => name.endsWith(".md"));
  if (names.length === 0) throw new StartError(`${folder} holds no lesson plans: no file ends with .md.`);
  return names.map((name) => ({ name, text: readFileSync(join(folder, name), "utf8") }));
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch (error) {
    throw new StartError(`${folder} can't be read: ${error instanceof Error ? error.message : error}`);
  }
}

function listOf(title: string, remarks: readonly Remark[]): string {
  return [title, ...remarks.map(({ file, line, message }) => `  ${file}:${line}: ${message}`)].join("\n");
}
