import { ensureBuilt } from "./build.mjs";
import { ensureInstalled } from "./install.mjs";

/** For a service, which runs dist/server/main.js itself. */
ensureInstalled();
if (!ensureBuilt()) process.exitCode = 1;
