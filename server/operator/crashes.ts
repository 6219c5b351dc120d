import { z } from "zod";
import type { Command, OperatorCommand } from "./command";
import { readLast } from "./options";
import { printable } from "./printable";

export const crashes: OperatorCommand = {
  name: "crashes",
  help: `  node dist/server/operator.js crashes [--last 20]
      Shows which errors the devices met, the newest at the end.`,
  read,
};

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

function read(args: string[]): Command {
  const last = readLast(args);
  return async ({ database }) => {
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
