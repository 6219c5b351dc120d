import { StartError } from "../errors";
import { ai } from "./ai";
import type { Command, OperatorCommand } from "./command";
import { crashes } from "./crashes";
import { feedback } from "./feedback";
import { media } from "./media";
import { message } from "./message";
import { plans } from "./plans";
import { restored } from "./restored";
import { school } from "./school";
import { version } from "./version";

const COMMANDS: readonly OperatorCommand[] = [
  message,
  version,
  plans,
  media,
  school,
  feedback,
  crashes,
  ai,
  restored,
];

export const HELP = `For whoever runs the server. It works on the data that DATA_DIR or DATABASE_URL names.

${COMMANDS.map(({ help }) => help).join("\n\n")}`;

/** Checks everything that was typed before any data is touched. */
export function readCommand([name = "", ...args]: string[]): Command | string {
  const command = COMMANDS.find((known) => known.name === name);
  if (!command) throw new StartError(`There is no command "${name}".\n\n${HELP}`);
  return command.read(args);
}
