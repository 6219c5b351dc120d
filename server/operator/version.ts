import { StartError } from "../errors";
import { isWebAddress } from "../settings";
import type { Command, OperatorCommand } from "./command";
import { number, readOptions, required } from "./options";

export const version: OperatorCommand = {
  name: "version",
  help: `  node dist/server/operator.js version --build 41 --name 1.8.0 [--min-supported 38]
                                       [--change "…" --change "…"] [--download-url https://…]
      Publishes the newest version. Builds below --min-supported stop working and ask for the update.
      Each --change is one line of what is new. Publish again to correct a mistake: the last one counts.`,
  read,
};

function read(args: string[]): Command {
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

  return async ({ database, now }) => {
    await database.run(
      `INSERT INTO versions (build, name, min_supported, notes, download_url, published_at)
        VALUES (?, ?, ?, ?, ?, ?)`,
      [build, name, minSupported, options.change?.map(asBullet).join("\n") ?? null, downloadUrl, now],
    );
    return `Version ${name} (build ${build}) is the newest now.`;
  };
}

/** Phones list only lines that begin with a bullet. */
function asBullet(change: string): string {
  return /^\s*[-•*]\s/.test(change) ? change : `- ${change}`;
}
