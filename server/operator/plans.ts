import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { academicSectionName } from "@/content/model/academic-section-name";
import { readCurriculum } from "../content/curriculum";
import type { Remark, TextFile } from "../content/plan-file";
import { publishCurriculum } from "../content/publish";
import { StartError } from "../errors";
import type { Command, OperatorCommand } from "./command";
import { number, readOptions, required } from "./options";

export const plans: OperatorCommand = {
  name: "plans",
  help: `  node dist/server/operator.js plans --grade 3 --folder plans/3 [--check]
      Publishes the lesson plans of a grade, 1 to 6, in place of all that it had. The README shows how they
      are written. Mistakes are listed together, and with a single one nothing is published. With --check
      nothing is published at all.`,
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
  const advice = warnings.length ? `\n\n${listOf("Could be better:", warnings)}` : "";
  if (mistakes.length) throw new StartError(listOf("Nothing is published. To be mended:", mistakes) + advice);
  if (options.check) {
    const plans = topics.filter(({ isPlanAvailable }) => isPlanAvailable);
    return `No mistakes. Topics: ${topics.length}, with a plan: ${plans.length}.${advice}`;
  }
  return async ({ database }) => {
    const changes = await publishCurriculum(database, curriculum, "operator");
    const lines = changes.map(({ section, change, version }) => {
      const name = academicSectionName(section);
      return change === "gone"
        ? `  ${name}: gone; phones keep it`
        : `  ${name}: ${change}, version ${version}`;
    });
    return [`Grade ${grade} is published.`, ...lines].join("\n") + advice;
  };
}

function readFolder(folder: string): TextFile[] {
  try {
    const names = readdirSync(folder).filter((name) => name.endsWith(".md"));
    if (names.length) return names.map((name) => ({ name, text: readFileSync(join(folder, name), "utf8") }));
  } catch (error) {
    throw new StartError(`${folder} can't be read: ${error instanceof Error ? error.message : error}`);
  }
  throw new StartError(`${folder} holds no lesson plans: no file ends with .md.`);
}

function listOf(title: string, remarks: readonly Remark[]): string {
  return [title, ...remarks.map(({ file, line, message }) => `  ${file}:${line}: ${message}`)].join("\n");
}
