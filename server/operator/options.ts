import { type ParseArgsConfig, parseArgs } from "node:util";
import { StartError } from "../errors";

type Options = NonNullable<ParseArgsConfig["options"]>;

export function readOptions<const Known extends Options>(args: string[], options: Known) {
  return parse({ args, options }).values;
}

/** For commands that also take names without an option before them. */
export function readArguments<const Known extends Options>(args: string[], options: Known) {
  return parse({ args, options, allowPositionals: true });
}

function parse<const Config extends ParseArgsConfig>(config: Config) {
  try {
    return parseArgs(config);
  } catch (error) {
    throw new StartError(
      `${error instanceof Error ? error.message : error}\n\nWithout arguments the command explains itself.`,
    );
  }
}

export function required(name: string, value: string | undefined): string {
  if (value?.trim()) return value.trim();
  throw new StartError(`--${name} is missing.`);
}

export function number(name: string, text: string | undefined): number | null {
  if (text === undefined) return null;
  if (/^\d{1,9}$/.test(text) && Number(text) > 0) return Number(text);
  throw new StartError(`--${name} must be a whole number from 1 on, not "${text}".`);
}

/** How many of the newest entries to show. */
export const readLast = (args: string[]) =>
  number("last", readOptions(args, { last: { type: "string" } }).last) ?? 20;
