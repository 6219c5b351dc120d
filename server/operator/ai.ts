import { z } from "zod";
import type { Command, OperatorCommand } from "./command";
import { readOptions } from "./options";

export const ai: OperatorCommand = {
  name: "ai",
  help: `  node dist/server/operator.js ai
      Shows for each of the last 30 days how many texts the language model wrote, and why others weren't.`,
  read,
};

const row = z.object({ day: z.string(), outcome: z.string(), count: z.number() });

function read(args: string[]): Command {
  readOptions(args, {});
  return async ({ database }) => {
    const rows = await database.select(
      row,
      `SELECT day, coalesce(outcome, 'unfinished') AS outcome, count(*) AS count FROM ai_requests
        GROUP BY day, ai_requests.outcome ORDER BY day, coalesce(ai_requests.outcome, '') = 'written' DESC, count(*) DESC`,
    );
    const days = new Map<string, string[]>();
    for (const { day, outcome, count } of rows)
      days.set(day, [...(days.get(day) ?? [day]), `${outcome} ${count}`]);
    return [...days.values()].map((parts) => parts.join(" · ")).join("\n") || "No text was asked for yet.";
  };
}
