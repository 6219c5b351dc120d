import { z } from "zod";
import type { Database } from "../database/database";
import { StartError } from "../errors";
import type { Command, OperatorCommand } from "./command";
import { number, readOptions, required } from "./options";

export const message: OperatorCommand = {
  name: "message",
  help: `  node dist/server/operator.js message --title "…" --body "…" [--warning] [--reply-to 12]
      Publishes a message to all teachers, or to the one who sent feedback number 12.`,
  read,
};

function read(args: string[]): Command {
  const options = readOptions(args, {
    title: { type: "string" },
    body: { type: "string" },
    warning: { type: "boolean" },
    "reply-to": { type: "string" },
  });
  const title = required("title", options.title);
  const body = required("body", options.body);
  const replyTo = number("reply-to", options["reply-to"]);

  return async ({ database, now }) => {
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
