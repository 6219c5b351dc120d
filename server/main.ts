import { resolve } from "node:path";
import { StartError } from "./errors";
import { listen } from "./listen";
import { openServer } from "./server";

/** Started in the project's folder, by `npm start` or directly. */
const { PORT = "3000", DATA_DIR = "data", DATABASE_URL } = process.env;
const port = Number(PORT);
const dataDir = resolve(DATA_DIR);

try {
  if (!/^\d+$/.test(PORT) || port > 65535)
    throw new StartError(`PORT must be a number up to 65535, not "${PORT}".`);
  await run();
} catch (error) {
  console.error(error instanceof StartError ? error.message : error);
  process.exitCode = 1;
}

async function run() {
  const server = await openServer({
    dataDir,
    databaseUrl: DATABASE_URL || undefined,
    siteDir: resolve("dist/web"),
  });
  const network = await listen(server.fetch, port).catch((error) => {
    server.close();
    throw error.code === "EADDRINUSE"
      ? new StartError(
          `Port ${port} is in use by another program. Choose another one: PORT=${port + 1} npm start`,
        )
      : error;
  });
  console.log(`The application is at http://localhost:${network.port}`);
  console.log(`Its data is in ${dataDir}`);

  const stop = async () => {
    await network.close();
    server.close();
  };
  // Only the first signal is caught: a second one ends the process at once.
  process.once("SIGINT", stop).once("SIGTERM", stop);
}
