import { resolve } from "node:path";
import { cleanUpDaily } from "./clean-up";
import { StartError } from "./errors";
import { listenWithMedia } from "./media/listen";
import { openServer } from "./server";
import { placeOf, readSettings } from "./settings";
import { outboxOf } from "./sms";

/** Started in the project's folder, by `npm start` or directly. */
try {
  await run();
} catch (error) {
  console.error(error instanceof StartError ? error.message : error);
  process.exitCode = 1;
}

async function run() {
  const { port, listenHost, ...settings } = readSettings();
  const server = await openServer({ ...settings, siteDir: resolve("dist/web") });
  const network = await listenWithMedia(server.fetch, settings.dataDir, port, listenHost).catch((error) => {
    server.close();
    if (error.code === "EADDRINUSE" && typeof port === "number")
      throw new StartError(
        `Port ${port} is in use by another program. Choose another one: PORT=${port + 10} npm start`,
      );
    if (error.code === "EADDRNOTAVAIL" || error.code === "ENOTFOUND")
      throw new StartError(`LISTEN_HOST must be an address of this machine, not "${listenHost}".`);
    throw error;
  });
  console.log(`The application is at http://localhost:${network.port}`);
  console.log(
    network.mediaPort
      ? `Its media are at http://localhost:${network.mediaPort}`
      : `Port ${network.port + 1} is in use by another program: no pictures, films and sounds can be shown.`,
  );
  console.log(`Its data is in ${placeOf(settings)}`);
  if (!settings.smsGatewayUrl)
    console.log(`No SMS gateway is set: sign-in codes land in ${outboxOf(settings.dataDir)}`);
  if (!settings.ai) console.log("No language model is set (AI_URL): there are no texts by AI");

  const stopCleaningUp = cleanUpDaily(server);
  const stop = async () => {
    await network.close();
    await stopCleaningUp();
    server.close();
    // A text that the language model still writes would hold the process for most of a minute.
    process.exit();
  };
  // Only the first signal is caught: a second one ends the process at once.
  process.once("SIGINT", stop).once("SIGTERM", stop);
}
