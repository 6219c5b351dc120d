import { existsSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { z } from "zod";
import { parseDateLocal, toDateString } from "@/store/rules/dates";
import { weekStartOf } from "@/store/rules/parity";
import { parseBirthdateCell } from "@/store/rules/student-identity";
import type { Queries } from "../database/database";
import { StartError } from "../errors";
import { type Changes, importLists, type SchoolYear } from "../school/import-lists";
import { OfficeFiles } from "../school/office-files";
import { describeSchool, listSchools } from "../school/overview";
import { readLists, type SchoolLists } from "../school/read-lists";
import { removeSchool } from "../school/remove-school";
import type { Command, OperatorCommand } from "./command";
import { number, readOptions, required } from "./options";
import { printable } from "./printable";

export const school: OperatorCommand = {
  name: "school",
  help: `  node dist/server/operator.js school --id bahar --name "دبستان بهار" --year 1405 --folder bahar
                                      [--odd-week 1405/07/04] [--check]
      Takes in the lists of a school's office: classes, students, teachers and timetable. The README shows how
      they are written. They are the whole truth about that school year: who is missing there is gone, and each
      teacher is offered her classes. --odd-week is any day of an odd week, for lessons that alternate. With
      --check it only counts what would change.

  node dist/server/operator.js school [--id bahar [--remove]]
      Lists the schools, or shows what became of the offers of one. --remove takes a school out and cuts its links.`,
  read,
};

function read(args: string[]): Command {
  const options = readOptions(args, {
    id: { type: "string" },
    name: { type: "string" },
    year: { type: "string" },
    folder: { type: "string" },
    "odd-week": { type: "string" },
    check: { type: "boolean", default: false },
    remove: { type: "boolean", default: false },
  });
  const { id, name, year, folder, check, remove } = options;
  const hasLists = [name, year, folder, options["odd-week"]].some((value) => value !== undefined) || check;
  if (hasLists && remove) throw new StartError("--remove goes with --id only.");
  if (!hasLists && id === undefined && !remove) return showAll;
  const schoolId = required("id", id);
  if (!hasLists) return remove ? takeOut(schoolId) : show(schoolId);

  if (!/^[\w.-]{1,40}$/.test(schoolId))
    throw new StartError('--id may hold Latin letters, digits, "-", "_" and "." only.');
  const startYear = number("year", required("year", year)) ?? 0;
  if (startYear < 1400 || startYear > 1499)
    throw new StartError("--year must be the Jalali year in which the school year begins, like 1405.");
  const oddWeek = readOddWeek(options["odd-week"]);
  const { lists, warnings } = readFolder(required("folder", folder), oddWeek !== null);
  const rotationAnchor = lists.alternates ? oddWeek : null;
  const school = { id: schoolId, name: name?.trim() || undefined, year: startYear, rotationAnchor };
  return takeIn(school, lists, check, warnings);
}

/** Its Saturday. */
function readOddWeek(text: string | undefined): string | null {
  if (text === undefined) return null;
  const date = parseBirthdateCell(text);
  if (!date) throw new StartError("--odd-week must be a day like 1405/07/04.");
  return toDateString(weekStartOf(parseDateLocal(date)));
}

function readFolder(folder: string, hasOddWeek: boolean) {
  if (!statSync(folder, { throwIfNoEntry: false })?.isDirectory())
    throw new StartError(`${folder} isn't a folder.`);
  const files = new OfficeFiles((name) => {
    const file = join(folder, name);
    return existsSync(file) ? readFileSync(file) : undefined;
  });
  const lists = readLists(files);
  const { mistakes, warnings } = files;
  if (lists.alternates && !hasOddWeek)
    mistakes.push("timetable.csv: lessons alternate, so --odd-week must name a day of an odd week.");
  if (mistakes.length > 0)
    throw new StartError(
      ["Nothing is taken in. To be mended:", ...mistakes, ...adviceOf(warnings)].join("\n"),
    );
  return { lists, warnings };
}

const adviceOf = (warnings: readonly string[]) =>
  warnings.length > 0 ? ["", "To be looked at:", ...warnings] : [];

function takeIn(school: SchoolYear, lists: SchoolLists, isCheck: boolean, warnings: string[]): Command {
  return async ({ database, encryption, now }) => {
    const result = await database
      .transaction(async (queries) => {
        const result = await importLists(queries, encryption, school, lists, now);
        if (isCheck) throw new OnlyCounted(result);
        return result;
      })
      .catch((error) => {
        if (error instanceof OnlyCounted) return error.result;
        throw error;
      });
    const { name, archivedYear, classes, students, teachers } = result;
    return [
      `${name}, ${school.year}: ${isCheck ? "this would change" : "taken in"}.`,
      `  classes: ${describe(classes)}`,
      `  students: ${describe(students)}`,
      `  teachers: ${describe(teachers)}`,
      ...(archivedYear ? [`  The classes of ${archivedYear} are archived.`] : []),
      ...adviceOf(warnings),
    ].join("\n");
  };
}

/** Takes what was counted out of a transaction that must leave nothing behind. */
class OnlyCounted extends Error {
  constructor(readonly result: Awaited<ReturnType<typeof importLists>>) {
    super("Only counted");
  }
}

function describe(changes: Changes): string {
  const counts = Object.entries(changes).filter(([, count]) => count > 0);
  return counts.map(([change, count]) => `${count} ${change}`).join(", ") || "as before";
}

const showAll: Command = async ({ database }) =>
  printable([(await listSchools(database)).join("\n")], "No school has sent its lists yet.");

const show =
  (id: string): Command =>
  async ({ database }) => {
    await findSchool(database, id);
    return printable([(await describeSchool(database, id)).join("\n")], "The school has no classes.");
  };

const takeOut =
  (id: string): Command =>
  async ({ database }) => {
    await database.transaction(async (queries) => {
      await findSchool(queries, id);
      await removeSchool(queries, id);
    });
    return `${id} is taken out. The teachers keep their classrooms.`;
  };

async function findSchool(queries: Queries, id: string) {
  const found = await queries.select(z.unknown(), "SELECT 1 FROM schools WHERE id = ?", [id]);
  if (found.length === 0) throw new StartError(`There is no school ${id}.`);
}
