import { type ParseArgsConfig, parseArgs } from "node:util";
import { z } from "zod";
import type { Database } from "../database/database";
import { StartError } from "../errors";
import { isWebAddress } from "../settings";

/** Does its work and gives what to print. */
export type Command = (database: Database, now: number) => Promise<string>;

export const HELP = `For whoever runs the server. It works on the data that DATA_DIR or DATABASE_URL names.

  node dist/server/operator.js message --title "…" --body "…" [--warning] [--reply-to 12]
      Publishes a message to all teachers, or to the one who sent feedback number 12.

  node dist/server/operator.js version --build 41 --name 1.8.0 [--min-supported 38]
                                       [--change "…" --change "…"] [--download-url https://…]
      Publishes the newest version. Builds below --min-supported stop working and ask for the update.
      Each --change is one line of what is new. Publish again to correct a mistake: the last one counts.

  node dist/server/operator.js feedback [--last 20]
  node dist/server/operator.js crashes [--last 20]
      Shows what teachers wrote and which errors their devices met, the newest at the end.`;

/** Checks everything that was typed before any data is touched. */
export function readCommand([name = "", ...args]: string[]): Command {
  switch (name) {
    case "message":
      return publishMessage(args);
    case "version":
      return publishVersion(args);
    case "feedback":
      return showFeedback(args);
    case "crashes":
      return showCrashes(args);
    default:
      throw new StartError(`There is no command "${name}".\n\n${HELP}`);
  }
}

function publishMessage(args: string[]): Command {
  const options = readOptions(args, {
    title: { type: "string" },
    body: { type: "string" },
    warning: { type: "boolean" },
    "reply-to": { type: "string" },
  });
  const title = required("title", options.title);
  const body = required("body", options.body);
  const replyTo = number("reply-to", options["reply-to"]);

  return async (database, now) => {
    const account = replyTo === null ? null : await senderOf(database, replyTo);
    await database.run(
      "INSERT INTO messages (title, body, severity, account_id, published_at) VALUES (?, ?, ?, ?, ?)",
      [title, body, options.warning ? "warning" : "info", account, now],
    );
    return replyTo === null
      ? "The message is in every teacher's inbox."
      : `The reply to feedback ${replyTo} is in its sender's inbox.`;
  };
}

async function senderOf(database: Database, feedback: number): Promise<string> {
  const row = z.object({ account_id: z.string().nullable() });
  const [found] = await database.select(row, "SELECT account_id FROM feedback WHERE id = ?", [feedback]);
  if (!found) throw new StartError(`There is no feedback ${feedback}.`);
  if (found.account_id === null)
    throw new StartError(
      `Feedback ${feedback} came from a device that wasn't registered: nobody can be answered.`,
    );
  return found.account_id;
}

function publishVersion(args: string[]): Command {
  const options = readOptions(args, {
    build: { type: "string" },
    name: { type: "string" },
    "min-supported": { type: "string" },
    change: { type: "string", multiple: true },
    "download-url": { type: "string" },
  });
  const build = number("build", required("build", options.build));
  const name = required("name", options.name);
  const minSupported = number("min-supported", options["min-supported"]);
  const downloadUrl = options["download-url"] ?? null;
  if (minSupported !== null && build !== null && minSupported > build)
    throw new StartError("--min-supported is above --build: no version at all would work.");
  if (downloadUrl !== null && !isWebAddress(downloadUrl))
    throw new StartError("--download-url must be an address that begins with https:// or http://.");

  return async (database, now) => {
    await database.run(
      `INSERT INTO versions (build, name, min_supported, notes, download_url, published_at)
        VALUES (?, ?, ?, ?, ?, ?)`,
      [build, name, minSupported, options.change?.join("\n") ?? null, downloadUrl, now],
    );
    return `Version ${name} (build ${build}) is the newest now.`;
  };
}

const feedbackRow = z.object({
  id: z.number(),
  kind: z.string(),
  message: z.string(),
  context: z.string(),
  platform: z.string(),
  app_version: z.string(),
  received_at: z.number(),
});

function showFeedback(args: string[]): Command {
  const last = readLast(args);
  return async (database) => {
    const rows = await database.select(feedbackRow, "SELECT * FROM feedback ORDER BY id DESC LIMIT ?", [
      last,
    ]);
    const texts = rows.map(
      ({ id, kind, message, context, platform, app_version, received_at }) =>
        `${id} · ${timeOf(received_at)} · ${kind} · ${context} · ${platform} ${app_version}\n${message}`,
    );
    return printable(texts, "There is no feedback yet.");
  };
}

const crashRow = z.object({
  id: z.number(),
  kind: z.string(),
  name: z.string(),
  message: z.string(),
  stack: z.string(),
  context: z.string(),
  platform: z.string(),
  app_version: z.string(),
  version_code: z.number().nullable(),
  occurred_at: z.string(),
});

function showCrashes(args: string[]): Command {
  const last = readLast(args);
  return async (database) => {
    const rows = await database.select(crashRow, "SELECT * FROM crash_reports ORDER BY id DESC LIMIT ?", [
      last,
    ]);
    const texts = rows.map((row) => {
      const version = `${row.platform} ${row.app_version} (${row.version_code ?? "?"})`;
      return `${row.occurred_at} · ${row.kind} · ${row.context} · ${version}\n${row.name}: ${row.message}\n${row.stack}`;
    });
    return printable(texts, "No device has reported an error yet.");
  };
}

const readLast = (args: string[]) =>
  number("last", readOptions(args, { last: { type: "string" } }).last) ?? 20;

const timeOf = (milliseconds: number) => new Date(milliseconds).toISOString();

/** The newest at the end. What came from outside must not steer the operator's terminal. */
function printable(texts: string[], none: string): string {
  const text = texts.reverse().join("\n\n") || none;
  return text.replace(/(?!\n)\p{Cc}/gu, "");
}

function readOptions<const Options extends NonNullable<ParseArgsConfig["options"]>>(
  args: string[],
  options: Options,
) {
  try {
    return parseArgs({ args, options }).values;
  } catch (error) {
    throw new StartError(`${error instanceof Error ? error.message : error}\n\n${HELP}`);
  }
}

function required(name: string, value: string | undefined): string {
  if (value?.trim()) return value.trim();
  throw new StartError(`--${name} is missing.`);
}

function number(name: string, text: string | undefined): number | null {
  if (text === undefined) return null;
  if (/^\d{1,9}$/.test(text) && Number(text) > 0) return Number(text);
  throw new StartError(`--${name} must be a whole number from 1 on, not "${text}".`);
}
