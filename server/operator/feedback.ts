import { z } from "zod";
import type { Command, OperatorCommand } from "./command";
import { readLast } from "./options";
import { printable, timeOf } from "./printable";

export const feedback: OperatorCommand = {
  name: "feedback",
  help: `  node dist/server/operator.js feedback [--last 20]
      Shows what teachers wrote, the newest at the end.`,
  read,
};

const feedbackRow = z.object({
  id: z.number(),
  kind: z.string(),
  message: z.string(),
  context: z.string(),
  platform: z.string(),
  app_version: z.string(),
  received_at: z.number(),
});

function read(args: string[]): Command {
  const last = readLast(args);
  return async ({ database }) => {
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
