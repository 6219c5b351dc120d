import { readCommand } from "../operator/commands";
import type { startTestServer } from "./test-server";

type Server = Awaited<ReturnType<typeof startTestServer>>;

/** What the operator's command prints, run on the data of a test's server. */
export async function operate(server: Server, ...args: string[]): Promise<string> {
  const command = readCommand(args);
  if (typeof command === "string") return command;
  const { database, encryption, dataDir } = server;
  return command({ database, encryption, dataDir, now: server.now() });
}
